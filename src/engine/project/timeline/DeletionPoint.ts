import type { TextTrackName } from '../text/textTracks'
import type { Excerpt } from './Excerpt'

/** Keeps what a deletion took away, at the time where it was. */
export interface DeletionPoint {
  readonly removed: Excerpt
  /**
   * The tracks on which the cut wrote the last removed keyframe again, because its text or scene goes on after the
   * cut. Restoring takes that keyframe back to its old place.
   */
  readonly carried: readonly TextTrackName[]
  /** Grows with each deletion. Of several points at one time, the highest comes back first. */
  readonly order: number
}
