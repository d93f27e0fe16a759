import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Preview } from '../../../../engine/Fenra'
import { openTestProject } from '../../../../engine/testing/openTestProject'
import { SilentPreview } from '../testing/SilentPreview'
import { FenraNodePreview } from './FenraNodePreview'

const reports: string[] = []
let frames: Map<number, () => void>
let preview: SilentPreview
let player: FenraNodePreview

function showFrame() {
  const callbacks = [...frames.values()]
  frames.clear()
  for (const callback of callbacks) callback()
}

beforeEach(() => {
  frames = new Map()
  let handle = 0
  vi.stubGlobal('requestAnimationFrame', (callback: () => void) => {
    frames.set(++handle, callback)
    return handle
  })
  vi.stubGlobal('cancelAnimationFrame', (id: number) => frames.delete(id))
  reports.length = 0
  preview = new SilentPreview()
  player = new FenraNodePreview(openTestProject('a10 b5').project, preview as unknown as Preview, isPlaying =>
    reports.push(isPlaying ? 'started' : 'stopped'),
  )
})

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('playing starts at the playhead, or at 0 when that is at the end', () => {
  player.seek(4)
  player.play()
  player.seek(100)
  expect(player.getCurrentTime()).toBe(15)
  player.play()
  player.seek(-1)
  player.playRange(5, 5, false)
  player.playRange(5, 7, true)
  expect(player.getCurrentTime()).toBe(0)
  expect(preview.played).toEqual([[4, 11], [0, 15], [5, 2], ['looped']])
})

test('everyone hears once that playback stopped, however it did', () => {
  vi.spyOn(preview, 'playRange').mockImplementationOnce(() => {
    throw new Error('The output device is gone')
  })
  expect(() => player.play()).toThrow('The output device is gone')
  showFrame()
  expect(reports.splice(0)).toEqual(['started', 'stopped'])

  player.play()
  player.play()
  showFrame()
  expect([reports, frames.size]).toEqual([['started', 'started'], 1])
  preview.pause()
  showFrame()
  expect([reports.splice(0), frames.size]).toEqual([['started', 'started', 'stopped'], 0])

  player.playRange(0, 5, true)
  player.dispose()
  expect([reports, frames.size]).toEqual([['started', 'stopped'], 0])
})

test('the highest peak counts from the start of playback', () => {
  for (preview.peak of [0.5, 0.9, 0.2]) player.getPeak(0)
  expect(player.getMaxPeak()).toBe(0.9)
  player.play()
  expect(player.getMaxPeak()).toBe(0)
})

test('frames come in the order of a canvas, once there is a size', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  expect(player.getCurrentVideoFrame()).toHaveLength(0)
  expect(warn).toHaveBeenCalledWith('Image buffer size does not match the expected size, skipping render.')
  player.setPreviewScale(2, 1, 0.5)
  expect([...player.getCurrentVideoFrame()]).toEqual([3, 2, 1, 4, 7, 6, 5, 8])
})
