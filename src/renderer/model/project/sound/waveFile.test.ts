import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { PcmFile } from '../../../../engine/node/decoding/PcmFile'
import { installNodeTestShim } from '../../../foundation/testing/nodeTestShim'
import { createWaveHeader, float32ArrayToPCM16, saveAudioSamplesToBlob, WaveWriter } from './waveFile'

const shim = installNodeTestShim()
afterAll(() => shim.dispose())

test('samples become whole numbers, cut towards zero and never beyond full scale', () => {
  const bytes = float32ArrayToPCM16(Float32Array.of(-1, 1, 0.5, -0.5, 3, -3, Number.NaN))
  expect([...new Int16Array(bytes.buffer)]).toEqual([-32768, 32767, 16383, -16384, 32767, -32768, 0])
})

test('a file written in pieces is the same as one made at once, and others can read it', async () => {
  const path = join(shim.folder, 'recording.wav')
  const samples = Float32Array.from({ length: 1000 }, (_, index) => index / 1000)
  const writer = new WaveWriter(path, 44_100)
  await writer.writeSamples(samples)
  await writer.start()
  await writer.writeSamples(samples.subarray(0, 300))
  await writer.writePcmSamples(float32ArrayToPCM16(samples.subarray(300)))
  await writer.finish()
  const written = readFileSync(path)
  expect(written.length).toBe(2044)
  const blob = saveAudioSamplesToBlob(samples, 44_100)
  expect(blob.type).toBe('audio/wav')
  expect(new Uint8Array(written)).toEqual(new Uint8Array(await blob.arrayBuffer()))
  const file = PcmFile.open(path)!
  expect([file.channels, file.sampleRate, file.frameCount]).toEqual([1, 44_100, 1000])
  file.close()

  const empty = new WaveWriter(path, 44_100)
  await empty.start()
  await empty.finish()
  const header = readFileSync(path)
  expect([header.length, header.readUInt32LE(4), header.readUInt32LE(40)]).toEqual([44, 36, 0])
})

test('a recording of more than twelve hours can be read to its end', () => {
  const header = new DataView(createWaveHeader(1, 48_000, 1, 16, 13 * 3600 * 48_000).buffer)
  expect([header.getUint32(4, true), header.getUint32(40, true)]).toEqual([0xffffffff, 0xffffffff])
})
