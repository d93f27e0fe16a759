import type { Excerpt } from '../timeline/Excerpt'
import type { Timeline } from '../timeline/Timeline'

/** Collects the sources that timelines and excerpts play, or could play again through their deletion points. */
export class UsedSources {
  readonly numbers = new Set<number>()
  private readonly seen = new Set<object>()

  add(whole: Timeline | Excerpt): this {
    const addClip = ({ source }: { source: number | null }) => {
      if (source !== null) this.numbers.add(source)
    }
    // The list grows on the way. Points can hold points deeper than calls can go.
    const parts = [whole]
    for (const { sound, pictures, deletionPoints } of parts) {
      sound.forEachUnseen(this.seen, addClip)
      pictures.forEachUnseen(this.seen, addClip)
      deletionPoints.forEachUnseen(this.seen, point => {
        parts.push(point.removed)
      })
    }
    return this
  }
}
