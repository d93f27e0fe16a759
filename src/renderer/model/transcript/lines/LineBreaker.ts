import { scriptItemStyling } from '../../../resources/visualConstants'
import { keepList, keepRecord } from '../keepUnchanged'
import type { Paragraph, ScriptSection } from '../sections/ScriptSection'
import { TranscriptItem } from '../TranscriptItem'
import { findLetterHitTargetWithinWord, getTextWidth } from './textMeasuring'

/** Pixels. */
export const lineMargin = 30
/** Behind a line, the next word decides where it ends, and the one after that how wide the next one is. */
const wordsLookedAhead = 2

/** One word in its place on a line; its text starts at `x` + `leadingSpace`. */
export interface ScriptLineItem {
  readonly word: TranscriptItem
  readonly x: number
  readonly width: number
  readonly leadingSpace: number
  readonly trailingSpace: number
  readonly displayText: string
}

export type LineItems = readonly ScriptLineItem[]

interface BrokenLine {
  items: LineItems
  /** All that it depends on. */
  words: Paragraph
}

/**
 * Breaks paragraphs into lines. It remembers those of the last layout, and in a changed paragraph breaks only the lines
 * again whose words are others: an edit costs the same in a paragraph of three lines and in one of three hours.
 */
export class LineBreaker {
  private readonly wordWidths = new Map<string, number>()
  private lineWidth = 0
  private scriptingMode = false
  private hasSameRules = false
  private paragraphs = new Map<Paragraph, BrokenLine[]>()
  private oldParagraphs = this.paragraphs
  /** By their first words. */
  private oldLines: Map<TranscriptItem, BrokenLine> | undefined

  /** Every section of the document is to follow: lines that aren't asked for are forgotten. */
  startLayout(lineWidth: number, scriptingMode: boolean): void {
    this.hasSameRules = lineWidth === this.lineWidth && scriptingMode === this.scriptingMode
    this.lineWidth = lineWidth
    this.scriptingMode = scriptingMode
    this.oldParagraphs = this.paragraphs
    this.paragraphs = new Map()
    this.oldLines = undefined
  }

  /** A line that comes out as in the last layout is the same object. */
  getTextLinebreaks({ paragraphs }: ScriptSection): LineItems[] {
    return paragraphs.flatMap(paragraph => this.breakParagraph(paragraph))
  }

  private breakParagraph(paragraph: Paragraph): LineItems[] {
    const old = this.hasSameRules ? this.oldParagraphs.get(paragraph) : undefined
    const lines = old ?? this.breakAgain(paragraph)
    this.paragraphs.set(paragraph, lines)
    return lines.map(({ items }) => items)
  }

  private breakAgain(paragraph: Paragraph): BrokenLine[] {
    const lines: BrokenLine[] = []
    for (let start = 0; start < paragraph.length; start += lines.at(-1)!.items.length)
      lines.push(this.getLine(paragraph, start))
    return lines
  }

  private getLine(paragraph: Paragraph, start: number): BrokenLine {
    this.oldLines ??= new Map([...this.oldParagraphs.values()].flat().map(line => [line.words[0], line]))
    const old = this.oldLines.get(paragraph[start])
    if (old && this.hasSameRules && hasSameWords(old, paragraph, start)) return old
    const items = this.fillLine(paragraph, start).map((item, i) => keepRecord(item, old?.items[i]))
    return {
      items: keepList<LineItems>(items, old?.items),
      words: paragraph.slice(start, start + items.length + wordsLookedAhead),
    }
  }

  private fillLine(paragraph: Paragraph, start: number): ScriptLineItem[] {
    const lineLimit = this.lineWidth - lineMargin
    const wordLimit = lineLimit - lineMargin
    const line: ScriptLineItem[] = []
    let x = lineMargin
    for (let i = start; i < paragraph.length; i++) {
      const word = paragraph[i]
      const displayText = word.toDisplayPresentation(this.scriptingMode)
      const leadingSpace = i === start ? 0 : TranscriptItem.getLeadingSpace(word, paragraph[i - 1])
      const trailingSpace = TranscriptItem.getTrailingSpace(word, paragraph[i + 1])
      const textWidth = this.measure(displayText)
      const width = Math.ceil(leadingSpace + textWidth + trailingSpace)
      // A mark alone at the beginning of the next line would be read with the wrong sentence.
      const fitsInMargin = i > start && word.isPunctuation && x + textWidth <= this.lineWidth
      if (!fitsInMargin && (width > wordLimit || x + width - leadingSpace > lineLimit)) {
        if (i > start) break
        const letters = findLetterHitTargetWithinWord(displayText, scriptItemStyling.fontString, wordLimit)
        const cutText = `${displayText.slice(0, letters)}…`
        return [
          { word, x, width: Math.min(lineLimit, width), leadingSpace, trailingSpace, displayText: cutText },
        ]
      }
      line.push({ word, x, width, leadingSpace, trailingSpace, displayText })
      x += width
    }
    return line
  }

  private measure(text: string): number {
    let width = this.wordWidths.get(text)
    if (width === undefined) {
      width = getTextWidth(text, scriptItemStyling.fontString)
      this.wordWidths.set(text, width)
    }
    return width
  }
}

function hasSameWords({ items, words }: BrokenLine, paragraph: Paragraph, start: number): boolean {
  for (let i = 0; i < items.length + wordsLookedAhead; i++) {
    if (words[i] !== paragraph[start + i]) return false
  }
  return true
}
