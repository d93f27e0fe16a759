import { scriptItemStyling } from '../../../resources/visualConstants'
import type { ScriptSection } from '../sections/ScriptSection'
import { TranscriptItem } from '../TranscriptItem'
import { findLetterHitTargetWithinWord } from './textMeasuring'

/** Pixels. */
const lineMargin = 30

/** One word in its place on a line; its text starts at `x` + `leadingSpace`. */
export interface ScriptLineItem {
  word: TranscriptItem
  x: number
  width: number
  leadingSpace: number
  trailingSpace: number
  displayText: string
}

/** Breaks a section's paragraphs into lines; `widths` holds every text that the section shows. */
export function getTextLinebreaks(
  section: ScriptSection,
  lineWidth: number,
  widths: ReadonlyMap<string, number>,
  scriptingMode: boolean,
): ScriptLineItem[][] {
  const lineLimit = lineWidth - lineMargin
  const wordLimit = lineWidth - 2 * lineMargin
  const lines: ScriptLineItem[][] = []
  let line: ScriptLineItem[] = []
  let x = lineMargin
  const endLine = () => {
    if (line.length > 0) lines.push(line)
    line = []
    x = lineMargin
  }
  for (const paragraph of section.paragraphs) {
    paragraph.forEach((word, i) => {
      let displayText = word.toDisplayPresentation(scriptingMode)
      const textWidth = widths.get(displayText) ?? 0
      const trailingSpace = TranscriptItem.getTrailingSpace(word, paragraph[i + 1])
      let leadingSpace = line.length === 0 ? 0 : TranscriptItem.getLeadingSpace(word, paragraph[i - 1])
      let width = Math.ceil(leadingSpace + textWidth + trailingSpace)
      if (line.length > 0 && x + width - leadingSpace > lineLimit) {
        endLine()
        width -= leadingSpace
        leadingSpace = 0
      }
      if (width <= wordLimit) {
        line.push({ word, x, width, leadingSpace, trailingSpace, displayText })
        x += width
        return
      }
      endLine()
      const letters = findLetterHitTargetWithinWord(displayText, scriptItemStyling.fontString, wordLimit)
      displayText = `${displayText.slice(0, letters)}…`
      width = Math.min(lineLimit, width - leadingSpace)
      line.push({ word, x, width, leadingSpace: 0, trailingSpace, displayText })
      endLine()
    })
    endLine()
  }
  return lines
}
