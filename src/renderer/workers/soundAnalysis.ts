/** Start and end among the given samples; the end lies outside. */
export type SampleRange = [start: number, end: number]

/** A run of that many exact zeros is digital silence, not the noise of a room. */
const MINIMUM_ZERO_RUN = 10

/**
 * The quietest window of that many samples, the earliest of equals. Leaves out digital silence; [0, 0] when there is
 * nothing else.
 */
export function findMinRmsInRange(samples: Float32Array, windowSize: number): SampleRange {
  const length = Math.min(Math.max(0, windowSize), samples.length)
  const zeroRuns = getZeroSampleRanges(samples, MINIMUM_ZERO_RUN)
  let nextRun = 0
  let quietest: SampleRange = [0, 0]
  let smallestSum = Number.POSITIVE_INFINITY
  // One sample leaves the window and one joins it: the length of the window costs nothing.
  let sum = sumOfSquares(samples.subarray(0, length))
  for (let start = 0, end = length; end <= samples.length; start++, end++) {
    while (nextRun < zeroRuns.length && zeroRuns[nextRun][1] <= start) nextRun++
    const hasDigitalSilence = nextRun < zeroRuns.length && zeroRuns[nextRun][0] < end
    if (sum < smallestSum && !hasDigitalSilence) {
      smallestSum = sum
      quietest = [start, end]
    }
    sum += samples[end] ** 2 - samples[start] ** 2
  }
  return quietest
}

/** The runs of at least that many exact zeros. */
export function getZeroSampleRanges(samples: Float32Array, minimumLength: number): SampleRange[] {
  const ranges: SampleRange[] = []
  let start = 0
  for (let index = 0; index <= samples.length; index++) {
    if (samples[index] === 0) continue
    if (index - start >= minimumLength) ranges.push([start, index])
    start = index + 1
  }
  return ranges
}

export function rmsAndPeak(samples: Float32Array): { rmsValue: number; peakValue: number } {
  return {
    rmsValue: rms(samples),
    peakValue: samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0),
  }
}

export const rms = (samples: Float32Array) => Math.sqrt(sumOfSquares(samples) / samples.length)

/** Decibels, 0 for the loudest sine that fits. */
export const dbfsRms = (samples: Float32Array) => 20 * Math.log10(rms(samples) * Math.SQRT2)

/** The first place from `startIndex` on where the sound can be cut without a click. */
export function findZeroCrossing(samples: Float32Array, startIndex: number): number | null {
  for (let index = startIndex; index < samples.length; index++) {
    const [before, sample] = [samples[index - 1], samples[index]]
    if (index === 0 || sample === 0 || (before > 0 && sample < 0) || (before < 0 && sample > 0)) return index
  }
  return null
}

const sumOfSquares = (samples: Float32Array) => samples.reduce((sum, sample) => sum + sample * sample, 0)
