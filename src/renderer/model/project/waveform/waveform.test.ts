import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openTestProject } from '../../../../engine/testing/openTestProject'
import type { TranscriptItem } from '../../transcript/TranscriptItem'
import { word } from '../../transcript/testing/speech'
import { KelvistaModel } from '../engine/KelvistaModel'
import { getWaveformPoints } from './getWaveformPoints'
import { IdleCallbackQueue } from './IdleCallbackQueue'
import { createCache } from './segmentCache'
import { TranscriptWaveformCache } from './TranscriptWaveformCache'

let runWhenIdle: ((deadline: IdleDeadline) => void) | undefined

beforeEach(() => {
  vi.stubGlobal('requestIdleCallback', (callback: typeof runWhenIdle) => {
    expect(runWhenIdle).toBeUndefined()
    runWhenIdle = callback
    return 1
  })
  vi.stubGlobal('cancelIdleCallback', () => {
    runWhenIdle = undefined
  })
})

afterEach(() => {
  runWhenIdle = undefined
  vi.unstubAllGlobals()
})

/** The page has time for so many calls; without any, the time-out brings it about. */
function idleFor(calls: number) {
  const callback = runWhenIdle
  runWhenIdle = undefined
  callback?.({ didTimeout: calls === 0, timeRemaining: () => Math.max(0, calls--) })
}

test('waiting calls run in order while the page is idle, and one at a time while it is busy', async () => {
  const queue = new IdleCallbackQueue()
  const ran: string[] = []
  const [a, again, , c, broken] = ['a', 'a', 'b', 'c', 'broken', 'd'].map(id =>
    queue.queueCall(id, () => {
      if (id === 'broken') throw new Error('no sound')
      return ran.push(id)
    }),
  )
  broken.catch(() => {})
  expect(again).toBe(a)
  expect([queue.clearCall('c'), queue.clearCall('c')]).toEqual([true, false])
  idleFor(0)
  expect(ran).toEqual(['a'])
  idleFor(2)
  expect(ran).toEqual(['a', 'b'])
  idleFor(9)
  expect([ran, runWhenIdle]).toEqual([['a', 'b', 'd'], undefined])
  expect(await Promise.all([a, c])).toEqual([1, undefined])
  await expect(broken).rejects.toThrow('no sound')

  const last = queue.queueCall('a', () => ran.push('late'))
  queue.dispose()
  expect([await last, runWhenIdle]).toEqual([undefined, undefined])
})

const openCache = (words: string, samplesPerSegment: number) => {
  const audioModel = new KelvistaModel(openTestProject(words).project)
  const { sampleCount } = audioModel
  const getMinMaxSegments = vi.spyOn(audioModel, 'getMinMaxSegments')
  return { cache: createCache({ sampleCount, audioModel }, samplesPerSegment), getMinMaxSegments }
}

test('a cache holds the pages around the hinted segments and loads each of them once', () => {
  const { cache, getMinMaxSegments } = openCache('a380', 2)
  const extremes = (segment: number) =>
    [cache.getSegmentMin(segment), cache.getSegmentMax(segment)].map(value => Math.round(value * 1000))
  cache.cacheSegmentsHint(120, 60)
  cache.cacheSegmentsHint(130, 60)
  // Of 190 segments the fourth page holds the last 40.
  expect(getMinMaxSegments.mock.calls.map(([, first]) => first)).toEqual([100, 150])
  expect([extremes(120), extremes(189)]).toEqual([
    [241, 242],
    [379, 380],
  ])
  cache.cacheSegmentsHint(0, 10)
  expect([extremes(0), extremes(120)]).toEqual([
    [1, 2],
    [0, 0],
  ])
  cache.release()
  expect(cache.isValid).toBe(false)
})

test('single samples are their own extremes; an empty project is one silent segment', () => {
  const { cache } = openCache('a60', 1)
  cache.cacheSegmentsHint(55, 60)
  expect(cache.getSegmentMin(59)).toBeCloseTo(0.06)
  expect(cache.getSegmentMax(59)).toBeCloseTo(0.06)
  const { cache: empty } = openCache('', 100)
  expect([empty.segmentCount, empty.getSegmentMin(0), empty.getSegmentMax(0)]).toEqual([1, 0, 0])
  expect(() => openCache('a60', 0)).toThrow('CacheFactor: samplesPerSegment (0) must be greater than 0')
})

test.each([
  ['every sample of a short word', 0.1, [0.5, 0.25], [40, 40], '0 12,0 7,1 7,1 9.5,2 9.5, 2 12'],
  ['the start of each share of a long one', 60, [0.5, 0.25], [100, 1000], '0 12,0 7,1 7,1 9.5,2 9.5, 2 12'],
  ['nothing of a cleared request', 60, [], [100, 1000], ''],
])('a drawn word shows %s', async (_name, end, peaks, expected, points) => {
  const getPeaks = vi.fn(async () => peaks)
  const project = { getSampleIndexFromTime: (seconds: number) => Math.trunc(seconds * 800), getPeaks }
  expect(await getWaveformPoints(project, 'id', 2, 10, 0, end, 2)).toBe(points)
  expect(getPeaks).toHaveBeenCalledWith('id', 2, 0, ...expected)
})

test("a word's points are kept until its sound changes", async () => {
  const getPeaks = vi.fn(async () => [0.5])
  const cache = new TranscriptWaveformCache({ getSampleIndexFromTime: Math.trunc, getPeaks })
  const item = word('so', 0, 1)
  const draw = (forceUpdate: boolean) => cache.getWaveformPoints(item, 1, 20, forceUpdate, 60)
  expect(draw(false)).toBe(draw(false))
  await draw(true)
  expect(getPeaks).toHaveBeenCalledTimes(2)
  cache.invalidate(item)
  expect(await draw(false)).toBe('0 80,0 70,1 70, 1 80')
  expect(getPeaks).toHaveBeenCalledTimes(3)
  await cache.getWaveformPoints(item.modifiedCopy({ hasSilence: true }), 1, 20, false, 60)
  expect(getPeaks).toHaveBeenCalledTimes(4)
})

test('a day of typing leaves no waveforms of words that are gone, only those drawn last', () => {
  const getPeaks = vi.fn(async () => [0.5])
  const cache = new TranscriptWaveformCache({ getSampleIndexFromTime: Math.trunc, getPeaks })
  const draw = (item: TranscriptItem) => cache.getWaveformPoints(item, 1, 20, false, 60)
  const [visible, gone] = [word('so', 0, 1), word('s', 0, 1)]
  const points = [draw(visible), draw(gone)]
  for (let letter = 0; letter < 6000; letter++) {
    draw(word('typed', 1, 2))
    draw(visible)
  }
  expect(draw(visible)).toBe(points[0])
  expect(draw(gone)).not.toBe(points[1])
})
