import type { TranscriptItem } from '../../transcript/TranscriptItem'
import { getWaveformPoints, type PeakSource } from './getWaveformPoints'

/** The waveform under each word, computed once and kept until the word's sound changes. */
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
    if (kept) return kept
    const points = getWaveformPoints(
      this.project,
      id,
      width,
      height,
      start.userTime,
      end.userTime,
      heightOffset,
    )
    this.points.set(id, points)
    return points
  }

  invalidate({ id }: Pick<TranscriptItem, 'id'>): void {
    this.points.delete(id)
  }
}
