/*
 * Translates between the zoom control, which runs logarithmically, and the samples per segment in
 * the project store. Reading goes from the store to the control's value; a change goes the other
 * way and is written back as a whole number of samples. The two directions use the same pair of
 * ranges, so they must be changed together.
 */
import {
  getMaxSamplesPerSegment,
  getState,
  MIN_SAMPLES_PER_SEGMENT,
  type ProjectState,
  setSamplesPerSegment,
} from '../../../editor/useProjectStore'
import { calculateProjection } from '../../../foundation/values/numeric'

/** The range of the zoom control; higher is closer. Only the samples per segment are stored. */
export const ZOOM_MIN = 1
export const ZOOM_MAX = 1000

const toTransformedValue = (zoom: number) => Math.log2(zoom)
const fromTransformedValue = (value: number) => 2 ** value
const zoomRange = [toTransformedValue(ZOOM_MIN), toTransformedValue(ZOOM_MAX)] as const
/**
 * Runs from the largest count down, so that a higher zoom means fewer samples.
 */
const segmentRange = (sampleRate: number) =>
  [getMaxSamplesPerSegment(sampleRate), MIN_SAMPLES_PER_SEGMENT] as const

export const zoomValueToSamplesPerSegment = (zoom: number, sampleRate: number) =>
  Math.round(calculateProjection(toTransformedValue(zoom), ...zoomRange, ...segmentRange(sampleRate)))

/**
 * Rounding makes the way back inexact: at 44,100 Hz 190 samples read as 51, which maps to 191.
 */
export const samplesPerSegmentToZoomValue = (samplesPerSegment: number, sampleRate: number) =>
  Math.round(
    fromTransformedValue(calculateProjection(samplesPerSegment, ...segmentRange(sampleRate), ...zoomRange)),
  )

export const getZoomValue = ({ samplesPerSegment, sampleRate }: ProjectState) =>
  samplesPerSegmentToZoomValue(samplesPerSegment, sampleRate)

export function handleZoomChange(zoom: number): void {
  const { sampleRate, samplesPerSegment } = getState()
  const wanted = zoomValueToSamplesPerSegment(zoom, sampleRate)
  // Close in, neighbouring zoom values round to the same count, and then the store is left alone.
  if (wanted !== samplesPerSegment) setSamplesPerSegment(wanted)
}

/** The factor is a share of the control's whole range. */
export const onZoomIn = (factor: number) =>
  handleZoomChange(Math.min(ZOOM_MAX, Math.ceil(getZoomValue(getState()) + ZOOM_MAX * factor)))

/**
 * A factor of 0.1 takes off 100, so 51 would become -49 and stops at 1.
 */
export const onZoomOut = (factor: number) =>
  handleZoomChange(Math.max(ZOOM_MIN, Math.floor(getZoomValue(getState()) - ZOOM_MAX * factor)))
