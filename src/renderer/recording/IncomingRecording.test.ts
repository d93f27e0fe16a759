import { existsSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { Settings } from '../foundation/settings/Settings'
import { installNodeTestShim } from '../foundation/testing/nodeTestShim'
import { WaveWriter } from '../model/project/sound/waveFile'
import { IncomingRecording } from './IncomingRecording'

beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue())

const range = (start: number, end: number) =>
  Float32Array.from({ length: end - start }, (_, index) => -(start + index + 1) / 64)

/** A recording with pages of four samples, and the samples that its file holds. */
function openRecording() {
  const shim = installNodeTestShim()
  const [folder, spareFolder] = [join(shim.folder, 'project'), join(shim.folder, 'spare')]
  const recording = new IncomingRecording(8, join(folder, 'take.wav'), spareFolder, 0.5)
  onTestFinished(async () => {
    await recording.save()
    shim.dispose()
  })
  const readSaved = (file = recording.audioFile) => {
    const bytes = readFileSync(file)
    return Array.from({ length: bytes.readUInt32LE(40) / 2 }, (_, i) => bytes.readInt16LE(44 + i * 2) / 32768)
  }
  return { recording, readSaved, folder, spareFolder }
}

test.each([[[0]], [[4]], [[3, 3, 3]], [[1, 4, 9, 2]], [[13]]])(
  'buffers of %j samples are kept in their order',
  async lengths => {
    const { recording, readSaved } = openRecording()
    let count = 0
    for (const length of lengths) {
      const buffer = range(count, count + length)
      recording.addSamples(buffer)
      buffer.fill(0)
      count += length
    }
    expect([recording.sampleCount, recording.duration]).toEqual([count, count / 8])
    expect([...recording.getAudioSamples(0, count + 2)]).toEqual([...range(0, count), 0, 0])
    await recording.save()
    expect(readSaved()).toEqual([...range(0, count)])
  },
)

test('levels are those of the range', () => {
  const { recording } = openRecording()
  recording.addSamples(range(0, 12))
  expect(recording.getMinMax(2, 4)).toEqual([-6 / 64, -3 / 64])
  expect(recording.getPeaks(3, 1, 2, 4)).toEqual(Float32Array.of(3 / 64, 7 / 64, 11 / 64))
})

test('a crash leaves a sound file with all but the last moments', async () => {
  const { recording, readSaved } = openRecording()
  const file = recording.audioFile.replace('.wav', ' (unfinished).wav')
  // The clock was set back since.
  Settings.previousLaunchTimestamp = Date.now() + 3_600_000
  recording.addSamples(range(0, 5))
  await vi.waitFor(() => expect(readSaved(file)).toEqual([...range(0, 5)]))
  await vi.waitFor(() => expect(statSync(file).mtimeMs).toBeGreaterThan(Settings.previousLaunchTimestamp))
  rmSync(file)
  recording.addSamples(range(5, 10))
  await vi.waitFor(() => expect(readSaved(file)).toEqual([...range(0, 10)]))
  recording.addSamples(range(10, 11))
  await recording.save()
  expect(readSaved()).toEqual([...range(0, 11)])
  expect(existsSync(file)).toBe(false)
  expect(statSync(recording.audioFile).mtimeMs).toBeGreaterThan(Settings.previousLaunchTimestamp)
})

test('a failed save leaves no file that looks complete, and works when it is tried again', async () => {
  const { recording, readSaved } = openRecording()
  vi.spyOn(console, 'warn').mockReturnValue()
  const write = vi.spyOn(WaveWriter.prototype, 'writeSamples')
  const error = new Error('The disk is full')
  // Written ahead and saved, each time in both folders.
  for (let count = 0; count < 4; count++) write.mockRejectedValueOnce(error)
  recording.addSamples(range(0, 10))
  await expect(recording.save()).rejects.toThrow(error)
  expect(readSaved).toThrow('ENOENT')

  await Promise.all([recording.save(), recording.save()])
  expect(readSaved()).toEqual([...range(0, 10)])
  recording.addSamples(range(0, 10))
  await recording.save()
  expect(readSaved()).toHaveLength(10)
})

test('while its folder is gone it is written into the spare one', async () => {
  const { recording, readSaved, folder, spareFolder } = openRecording()
  vi.spyOn(console, 'warn').mockReturnValue()
  writeFileSync(folder, 'An obstacle')
  recording.addSamples(range(0, 5))
  await vi.waitFor(() => expect(readSaved(join(spareFolder, 'take (unfinished).wav'))).toHaveLength(5))

  recording.addSamples(range(5, 7))
  expect(await recording.save()).toBe(join(spareFolder, 'take.wav'))
  expect(readSaved()).toEqual([...range(0, 7)])
  expect(readdirSync(spareFolder)).toEqual(['take.wav'])
})
