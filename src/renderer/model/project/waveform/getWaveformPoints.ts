import type { Seconds } from '../../../../engine/times'
import { roundToOneDecimal } from '../../../foundation/values/numeric'

// A word can be minutes long: what is read for a point, and how far apart points lie, is limited.
const maxSampleCount = 100
const maxSampleStride = 1000

export interface PeakSource {
  getSampleIndexFromTime(seconds: Seconds): number
  /** Waits for an idle page. Empty when the request was cleared meanwhile. */
  getPeaks(
    callId: string,
    peakCount: number,
    startIndex: number,
    sampleCount: number,
    stride: number,
  ): Promise<ArrayLike<number>>
}

/** A word's sound as the points of an SVG polyline, one peak a pixel; empty when the request was cleared. */
export async function getWaveformPoints(
  project: PeakSource,
  wordId: string,
  width: number,
  height: number,
  startSeconds: Seconds,
  endSeconds: Seconds,
  heightOffset: number,
): Promise<string> {
  const startIndex = project.getSampleIndexFromTime(startSeconds)
  const sampleCount = project.getSampleIndexFromTime(endSeconds) - startIndex
  const samplesPerPoint = Math.floor(sampleCount / width)
  const peaks = await project.getPeaks(
    wordId,
    width,
    startIndex,
    Math.min(maxSampleCount, samplesPerPoint),
    Math.min(maxSampleStride, samplesPerPoint),
  )
  if (peaks.length === 0) return ''
  const base = height + heightOffset
  const steps = Array.from(peaks, (peak, index) => {
    const y = roundToOneDecimal((1 - peak) * height + heightOffset)
    return `${index} ${y},${index + 1} ${y},`
  })
  // Joined, not added up: a text that is kept would hold on to all its pieces, which take ten times the memory.
  return `0 ${base},${steps.join('')} ${peaks.length} ${base}`
}
