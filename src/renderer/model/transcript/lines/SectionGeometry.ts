import { scriptItemStyling } from '../../../resources/visualConstants'
import { getSectionItems, type ScriptSection } from '../sections/ScriptSection'
import type { TranscriptItem } from '../TranscriptItem'
import { getTextLinebreaks, type ScriptLineItem } from './scriptLines'
import { getTextWidth } from './textMeasuring'

/** Pixels. */
const lineHeight = 80
const titleOffset = 26
const firstSectionTop = 13 + titleOffset
const sectionDistance = 40 + titleOffset

/** Its top and bottom count from the section's top; times are seconds, or null without items. */
export interface ScriptLine {
  items: ScriptLineItem[]
  top: number
  bottom: number
  startTime: number | null
  endTime: number | null
  /** In the whole transcript. */
  startWordIndex: number
}

export interface SectionGeometry {
  top: number
  bottom: number
  lines: ScriptLine[]
  section: ScriptSection | null
  startTime: number | null
  endTime: number | null
  flatItems: readonly TranscriptItem[]
  /** In the whole transcript. */
  startWordIndex: number
  endWordIndex: number
}

/** Stands for a project without sections. */
export const emptySections: SectionGeometry[] = [
  {
    top: 0,
    bottom: lineHeight,
    lines: [],
    section: null,
    startTime: 0,
    endTime: 0,
    flatItems: [],
    startWordIndex: 0,
    endWordIndex: 0,
  },
]

interface LayoutArguments {
  sections: readonly ScriptSection[]
  scriptingMode: boolean
  sectionWidth: number
}

/** Lays out the document's lines. The view asks on every render, so nothing is measured or laid out twice. */
export class SectionGeometryUpdater {
  readonly wordWidths = new Map<string, number>()
  sectionGeometries = emptySections
  lastArgs: LayoutArguments | null = null

  cacheWordWidths(items: readonly TranscriptItem[], scriptingMode: boolean): void {
    for (const item of items) {
      const text = item.toDisplayPresentation(scriptingMode)
      if (!this.wordWidths.has(text)) {
        this.wordWidths.set(text, getTextWidth(text, scriptItemStyling.fontString))
      }
    }
  }

  differentialUpdateSectionGeometries(
    sections: readonly ScriptSection[],
    scriptingMode: boolean,
    sectionWidth: number,
  ): SectionGeometry[] {
    const last = this.lastArgs
    const hasSameMode = last?.scriptingMode === scriptingMode
    if (last?.sections === sections && hasSameMode && last.sectionWidth === sectionWidth) {
      return this.sectionGeometries
    }
    const geometries: SectionGeometry[] = []
    let top = firstSectionTop
    let startWordIndex = 0
    sections.forEach((section, i) => {
      const previous = this.sectionGeometries[i]
      const isKnown = previous?.section === section
      const flatItems = isKnown ? previous.flatItems : getSectionItems(section)
      if (!isKnown || !hasSameMode) this.cacheWordWidths(flatItems, scriptingMode)
      const lineItems = getTextLinebreaks(section, sectionWidth, this.wordWidths, scriptingMode)
      const lines = toLines(lineItems, startWordIndex)
      const bottom = top + lineHeight * Math.max(1, lines.length)
      geometries.push({
        top,
        bottom,
        lines,
        section,
        startTime: lines[0]?.startTime ?? null,
        endTime: lines.at(-1)?.endTime ?? null,
        flatItems,
        startWordIndex,
        endWordIndex: startWordIndex + flatItems.length - 1,
      })
      startWordIndex += flatItems.length
      top = bottom + sectionDistance
    })
    this.sectionGeometries = geometries.length > 0 ? geometries : emptySections
    this.lastArgs = { sections, scriptingMode, sectionWidth }
    return this.sectionGeometries
  }
}

function toLines(lines: readonly ScriptLineItem[][], sectionStartWordIndex: number): ScriptLine[] {
  let startWordIndex = sectionStartWordIndex
  return lines.map((items, i) => {
    const line = {
      items,
      top: lineHeight * i,
      bottom: lineHeight * (i + 1),
      startTime: items[0]?.word.start.userTime ?? null,
      endTime: items.at(-1)?.word.end.userTime ?? null,
      startWordIndex,
    }
    startWordIndex += items.length
    return line
  })
}

export function findSectionGeometryAtTime(
  sectionGeometries: readonly SectionGeometry[],
  seconds: number,
): SectionGeometry | null {
  return sectionGeometries.find(geometry => holdsTime(geometry, seconds)) ?? null
}

/** Where the word's line lies in the column; the last line is taken for a word at the very end. */
export function findWordGeometry(
  sectionGeometries: readonly SectionGeometry[],
  word: TranscriptItem,
): { top: number; bottom: number } | null {
  const seconds = word.start.userTime
  const geometry = findSectionGeometryAtTime(sectionGeometries, seconds) ?? sectionGeometries.at(-1)
  const line = geometry?.lines.find(each => holdsTime(each, seconds)) ?? geometry?.lines.at(-1)
  if (!geometry || !line?.items.some(item => item.word.id === word.id)) return null
  return { top: geometry.top + line.top, bottom: geometry.top + line.bottom }
}

function holdsTime(
  { startTime, endTime }: Pick<ScriptLine, 'startTime' | 'endTime'>,
  seconds: number,
): boolean {
  return startTime !== null && endTime !== null && startTime <= seconds && seconds < endTime
}
