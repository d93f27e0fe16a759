import type { TranscriptItem } from '../../transcript/TranscriptItem'
import { getWaveformPoints, type PeakSource } from './getWaveformPoints'

/** Many times what a window shows. Each letter that is typed makes its word a new one, drawn anew. */
const KEPT_WORDS = 5000

/** The waveform under each word, kept until the word's sound changes; what was drawn longest ago goes first. */
export class TranscriptWaveformCache {
  private readonly project: PeakSource
  private readonly points = new Map<string, Promise<string>>()

  constructor(project: PeakSource) {
    this.project = project
  }

  /** What is kept counts for every size: words are drawn in one size only. */
  getWaveformPoints(
    { id, start, end }: TranscriptItem,
    width: number,
    height: number,
    forceUpdate: boolean,
    heightOffset: number,
  ): Promise<string> {
    const kept = forceUpdate ? undefined : this.points.get(id)
    const points =
      kept ?? getWaveformPoints(this.project, id, width, height, start.userTime, end.userTime, heightOffset)
    // Setting it anew makes it the youngest.
    this.points.delete(id)
    this.points.set(id, points)
    const [oldest] = this.points.keys()
    if (this.points.size > KEPT_WORDS) this.points.delete(oldest)
    return points
  }

  invalidate({ id }: Pick<TranscriptItem, 'id'>): void {
    this.points.delete(id)
  }
}
