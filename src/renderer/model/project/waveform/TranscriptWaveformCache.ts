import type { TranscriptItem } from '../../transcript/TranscriptItem'
import { getWaveformPoints, type PeakSource } from './getWaveformPoints'

/** Many times what a window shows. Each letter that is typed makes its word a new one, drawn anew. */
const KEPT_WORDS = 5000

/** The waveform under each word, kept until the word's sound changes; what was drawn longest ago goes first. */
export class TranscriptWaveformCache {
  private readonly project: PeakSource
  private readonly kept = new Map<string, { item: TranscriptItem; points: Promise<string> }>()

  constructor(project: PeakSource) {
    this.project = project
  }

  /** A word that was shortened or silenced keeps its id, but is another object. */
  has(item: TranscriptItem): boolean {
    return this.kept.get(item.id)?.item === item
  }

  /** What is kept counts for every width: it is stretched to fit. */
  getWaveformPoints(
    item: TranscriptItem,
    width: number,
    height: number,
    forceUpdate: boolean,
    heightOffset: number,
  ): Promise<string> {
    const { id } = item
    const kept = !forceUpdate && this.has(item) ? this.kept.get(id)?.points : undefined
    const points = kept ?? this.readPoints(item, width, height, heightOffset)
    // Setting it anew makes it the youngest.
    this.kept.delete(id)
    this.kept.set(id, { item, points })
    const [oldest] = this.kept.keys()
    if (this.kept.size > KEPT_WORDS) this.kept.delete(oldest)
    return points
  }

  /** While a request waits for an idle page, an edit can put other sound in the word's old place. */
  private async readPoints(
    item: TranscriptItem,
    width: number,
    height: number,
    heightOffset: number,
  ): Promise<string> {
    while (true) {
      const { id, start, end } = item
      const range = [start.userTime, end.userTime] as const
      const points = await getWaveformPoints(this.project, id, width, height, ...range, heightOffset)
      const hasMoved = item.start.editTime !== start.editTime
      if (!hasMoved || !this.has(item)) return points
    }
  }

  invalidate({ id }: Pick<TranscriptItem, 'id'>): void {
    this.kept.delete(id)
  }
}
