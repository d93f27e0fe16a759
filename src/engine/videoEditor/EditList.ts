import type { FileAccess } from '../media/FileAccess'
import { JsonValue } from '../project/file/JsonValue'
import type { EditedTimeline } from '../project/history/EditedTimeline'
import type { Metadata } from '../project/history/Metadata'
import type { SourceTable } from '../project/sources/SourceTable'
import { findCuts, listStretches, type Stretch } from './findCuts'

/** The project itself keeps its original: the list's file is written in place, and a crash may leave half of it. */
export const ORIGINAL_KEY = 'kvbOriginalTimeline'

/**
 * Tells the video editor how a project was cut since it was linked. The file is JSON, its times are edit units:
 *
 *     { "format": 1, "editRate": 705600000, "segments": [{ "duration": 5, "from": 0 }, …], "original": […] }
 *
 * The segments, one after the other, are the project as it is now. `from` is a segment's time in the project as it was
 * when the link began, or null for what is new. `original` is for us alone. Each list is whole and replaces all earlier
 * ones, so it does no harm that one was never written or never read.
 */
export class EditList {
  private readonly timeline: EditedTimeline
  private readonly metadata: Metadata
  private readonly sources: SourceTable
  private readonly files: FileAccess
  private readonly editRate: number

  constructor(
    timeline: EditedTimeline,
    metadata: Metadata,
    sources: SourceTable,
    files: FileAccess,
    editRate: number,
  ) {
    this.timeline = timeline
    this.metadata = metadata
    this.sources = sources
    this.files = files
    this.editRate = editRate
  }

  /** The project as it is now becomes the original. */
  begin(): void {
    this.keep(listStretches(this.timeline.current))
  }

  /** The file is needed only by a project that doesn't know its original. When it is of no help, a new list begins. */
  load(path: string): void {
    try {
      this.keep(this.findOriginal() ?? this.readOriginal(path))
    } catch (error) {
      this.begin()
      throw error
    }
  }

  save(path: string): void {
    const original = this.findOriginal()
    if (!original) throw new Error('The project has no edit list.')
    const segments = findCuts(original, listStretches(this.timeline.current))
    this.files.writeTextNow(path, JSON.stringify({ format: 1, editRate: this.editRate, segments, original }))
  }

  private keep(original: readonly Stretch[]): void {
    this.metadata.set(ORIGINAL_KEY, JSON.stringify(original))
    // A new recording with the number of media that were all cut away would be taken for them.
    for (const [, source] of original) if (source !== null) this.sources.reserve(source)
  }

  private findOriginal(): Stretch[] | null {
    const text = this.metadata.get(ORIGINAL_KEY)
    return text ? readStretches(new JsonValue(JSON.parse(text), ORIGINAL_KEY)) : null
  }

  private readOriginal(path: string): Stretch[] {
    const text = this.files.readTextNow(path)
    if (text === null) throw new Error(`The edit list ${path} is missing.`)
    return readStretches(new JsonValue(JSON.parse(text), 'edit list').at('original'))
  }
}

const readStretches = (rows: JsonValue): Stretch[] =>
  rows
    .items()
    .map(row => [row.at(0).time(1), row.at(1).isMissing ? null : row.at(1).time(), row.at(2).time()])
