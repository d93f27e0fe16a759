// The sizes of the list, in pixels, and which of its rows and lines are drawn.
import { roundToNearestMultiple } from '../../../foundation/values/numeric'
import { findFirstIndex } from '../../../model/transcript/findFirstIndex'
import { lineHeight, titleOffset } from '../../../model/transcript/lines/SectionGeometry'

/** The column of the create buttons and the right margin. */
const besideBubbles = 135 + 110
const sectionWidthResolution = 4
export const lastSectionMarginBottom = 80
/** The browser scrolls before the page hears of it: this much is ready above and below. */
const drawnAhead = 2 * lineHeight

/** From top to bottom in the list's content. */
export interface Band {
  readonly top: number
  readonly bottom: number
}

export function getSectionWidth(listWidth: number): number {
  return roundToNearestMultiple(listWidth - besideBubbles, sectionWidthResolution)
}

/** In steps of a line, so that most frames of a scroll draw nothing. */
export function getDrawnBand(scrollTop: number, height: number): Band {
  const top = Math.floor(scrollTop / lineHeight) * lineHeight
  return { top: top - drawnAhead, bottom: top + lineHeight + height + drawnAhead }
}

/** The indices of the boxes that reach into the band: the first, and the one behind the last. */
export function findInBand(boxes: readonly Band[], top: number, bottom: number): [number, number] {
  return [findFirstIndex(boxes, box => box.bottom > top), findFirstIndex(boxes, box => box.top >= bottom)]
}

/** Ascending. The kept ones stay wherever they are: without their elements they would lose the focus or close. */
export function getDrawnRows(sections: readonly Band[], band: Band, kept: readonly number[]): number[] {
  const [first, behind] = findInBand(sections, band.top, band.bottom + titleOffset)
  const inView = Array.from({ length: behind - first }, (_, i) => first + i)
  return [...new Set([...inView, ...kept.filter(index => sections[index])])].sort((a, b) => a - b)
}
