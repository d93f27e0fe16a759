// Between what a dial shows and what its parameter holds.
import { effectParameters } from '../../../../engine/effects'
import { clamp } from '../../../foundation/values/numeric'
import type { SelectedEffect } from '../selectedEffect'

/** Pixels up or down from one end of a dial to the other. */
const DRAG_DISTANCE = 100

export interface DialRange {
  min: number
  max: number
  snapToWholeNumbers?: boolean
}

export function getDraggedValue(startValue: number, pixelsUp: number, range: DialRange): number {
  const { min, max, snapToWholeNumbers } = range
  const value = clamp(startValue + (pixelsUp / DRAG_DISTANCE) * (max - min), min, max)
  return snapToWholeNumbers ? Math.round(value) : value
}

export function getParameterRange({ vstEditor, index }: SelectedEffect, parameterName: string): DialRange {
  const ends = [0, 1].map(end => Number(vstEditor.convertNormalizedToStringValue(index, parameterName, end)))
  return { min: Math.min(...ends), max: Math.max(...ends) }
}

/** The share of a band's gain that is heard, and that its dial shows. */
export const getProcessingScale = ({ vstEditor, index }: SelectedEffect, processingText: string) =>
  vstEditor.convertStringToNormalizedValue(index, effectParameters.processing, processingText)

export function writeShownValue(
  effect: SelectedEffect,
  parameterName: string,
  shown: number,
  scale: number,
  addToUndoStack = true,
): void {
  const { vstEditor, index, effectId } = effect
  // Undo works during a drag, and can take the effect away under it.
  if (scale === 0 || vstEditor.getEffects()[index] !== effectId) return
  vstEditor.setEffectParameterValue(index, parameterName, shown / scale, addToUndoStack)
}
