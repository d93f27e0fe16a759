import type { EditTime, Seconds } from '../../../../engine/times'
import { hasSameContent } from '../hasSameContent'
import { keepList, keepRecord } from '../keepUnchanged'
import { getSectionItems, type ScriptSection } from '../sections/ScriptSection'
import type { TranscriptItem } from '../TranscriptItem'
import { LineBreaker, type LineItems } from './LineBreaker'
import { placeUndeleteMarkers, type UndeleteMarkerPlace } from './linePlaces'

/** Pixels. */
export const lineHeight = 80
/** The row of a scene's title, above its top. */
export const titleOffset = 26
export const firstSectionTop = 13 + titleOffset
const sectionDistance = 40 + titleOffset

/**
 * Its top and bottom count from the section's top. It stays the same object while nothing of it
 * changes, not even its place in time or in the transcript.
 */
export interface ScriptLine {
  /**
   * Stays the same object also when the line only moves, as all do behind a deleted word. What is drawn from it can be
   * kept, unless it depends on the words' times: those have moved in place.
   */
  readonly items: LineItems
  readonly top: number
  readonly bottom: number
  readonly startTime: Seconds
  readonly endTime: Seconds
  /** In the whole transcript. */
  readonly startWordIndex: number
  readonly undeleteMarkers: readonly UndeleteMarkerPlace[]
}

/** Stays the same object while nothing of it changes. The times are null without items. */
export interface SectionGeometry {
  readonly top: number
  readonly bottom: number
  readonly lines: readonly ScriptLine[]
  readonly section: ScriptSection | null
  readonly startTime: Seconds | null
  readonly endTime: Seconds | null
  /** Stays the same object also when the scene only moves. */
  readonly flatItems: readonly TranscriptItem[]
  /** In the whole transcript. */
  readonly startWordIndex: number
  readonly endWordIndex: number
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
  /** Ascending. */
  undeleteTimes: readonly EditTime[]
}

const noTimes: readonly EditTime[] = []

/** Lays out the document's lines. The view asks on every render, so nothing is measured or laid out twice. */
export class SectionGeometryUpdater {
  sectionGeometries = emptySections
  private readonly lineBreaker = new LineBreaker()
  private lastArgs: LayoutArguments | undefined

  differentialUpdateSectionGeometries(
    sections: readonly ScriptSection[],
    scriptingMode: boolean,
    sectionWidth: number,
    undeleteTimes = noTimes,
  ): SectionGeometry[] {
    const args = keepRecord({ sections, scriptingMode, sectionWidth, undeleteTimes }, this.lastArgs)
    if (args !== this.lastArgs) this.sectionGeometries = keepList(this.layOut(args), this.sectionGeometries)
    this.lastArgs = args
    return this.sectionGeometries
  }

  private layOut({
    sections,
    scriptingMode,
    sectionWidth,
    undeleteTimes,
  }: LayoutArguments): SectionGeometry[] {
    if (sections.length === 0) return emptySections
    this.lineBreaker.startLayout(sectionWidth, scriptingMode)
    const oldByParagraphs = new Map(this.sectionGeometries.map(old => [old.section?.paragraphs, old]))
    let top = firstSectionTop
    let startWordIndex = 0
    return sections.map((section, i) => {
      const withSameWords = oldByParagraphs.get(section.paragraphs)
      const old: SectionGeometry | undefined = withSameWords ?? this.sectionGeometries[i]
      const flatItems = withSameWords?.flatItems ?? getSectionItems(section)
      const lineItems = this.lineBreaker.getTextLinebreaks(section)
      const lines = placeLines(
        lineItems,
        startWordIndex,
        undeleteTimes,
        i === sections.length - 1,
        old?.lines,
      )
      const geometry: SectionGeometry = {
        top,
        bottom: top + lineHeight * Math.max(1, lines.length),
        lines,
        section,
        startTime: lines[0]?.startTime ?? null,
        endTime: lines.at(-1)?.endTime ?? null,
        flatItems,
        startWordIndex,
        endWordIndex: startWordIndex + flatItems.length - 1,
      }
      startWordIndex += flatItems.length
      top = geometry.bottom + sectionDistance
      return keepRecord(geometry, old)
    })
  }
}

function placeLines(
  lineItems: readonly LineItems[],
  sectionStartWordIndex: number,
  undeleteTimes: readonly EditTime[],
  isLastSection: boolean,
  oldLines: readonly ScriptLine[] | undefined,
): readonly ScriptLine[] {
  let startWordIndex = sectionStartWordIndex
  const lines = lineItems.map((items, i) => {
    const old = oldLines?.[i]
    const markers = placeUndeleteMarkers(items, undeleteTimes, isLastSection && i === lineItems.length - 1)
    const line: ScriptLine = {
      items,
      startTime: items[0].word.start.userTime,
      endTime: items[items.length - 1].word.end.userTime,
      startWordIndex,
      top: lineHeight * i,
      bottom: lineHeight * (i + 1),
      undeleteMarkers: old && hasSameContent(markers, old.undeleteMarkers) ? old.undeleteMarkers : markers,
    }
    startWordIndex += items.length
    return keepRecord(line, old)
  })
  return keepList<readonly ScriptLine[]>(lines, oldLines)
}

export function findSectionGeometryAtTime(
  sectionGeometries: readonly SectionGeometry[],
  seconds: Seconds,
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
  { startTime, endTime }: Pick<SectionGeometry, 'startTime' | 'endTime'>,
  seconds: Seconds,
): boolean {
  return startTime !== null && endTime !== null && startTime <= seconds && seconds < endTime
}
