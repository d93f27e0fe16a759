import { expect, test } from 'vitest'
import { MinMaxPyramid, SAMPLES_PER_BLOCK } from './MinMaxPyramid'
import { MinMaxRecorder } from './MinMaxRecorder'

test.each([1, 2])('answers any range like a search through its blocks (%i channels)', channels => {
  const frames = 100_003
  const samples = Int16Array.from(
    { length: frames * channels },
    (_, index) => (index * 7919 * index) % 30_011,
  )
  const recorder = new MinMaxRecorder(10)
  for (let start = 0; start < frames; start += 777) {
    recorder.add(
      samples.subarray(start * channels, Math.min(frames, start + 777) * channels),
      channels,
      1 / 32768,
    )
  }
  const pyramid = new MinMaxPyramid(recorder.finish())
  const ranges = [
    [0, 1],
    [0, frames],
    [5_000, 5_300],
    [127, 129],
    [40_000, 99_999],
    [99_990, 200_000],
  ]
  for (const [first, end] of ranges) {
    const from = Math.floor(first / SAMPLES_PER_BLOCK) * SAMPLES_PER_BLOCK
    const to = Math.ceil(end / SAMPLES_PER_BLOCK) * SAMPLES_PER_BLOCK
    const covered = samples.subarray(from * channels, to * channels)
    const result = { min: 0, max: 0 }
    pyramid.readMinMax(first, end, result)
    expect(result).toEqual({
      min: Math.f16round(covered.reduce((a, b) => Math.min(a, b)) / 32768),
      max: Math.f16round(covered.reduce((a, b) => Math.max(a, b)) / 32768),
    })
  }
})

test('a range without samples is silent', () => {
  const result = { min: 1, max: 1 }
  new MinMaxPyramid(new Float16Array(0)).readMinMax(0, 1000, result)
  expect(result).toEqual({ min: 0, max: 0 })
})

test('a sound that is read at a higher rate keeps its peaks in their places', () => {
  const recorder = new MinMaxRecorder(44_100, 48_000 / 44_100)
  recorder.add(
    Float32Array.from({ length: 44_100 }, (_, index) => index / 44_100),
    1,
    1,
  )
  const pyramid = new MinMaxPyramid(recorder.finish())
  const result = { min: 0, max: 0 }
  pyramid.readMinMax(12_032, 36_032, result)
  expect([result.min, result.max]).toEqual([expect.closeTo(0.25, 2), expect.closeTo(0.75, 2)])
})
