import type { Excerpt } from './Excerpt'

/** Keeps what a deletion took away, at the time where it was. */
export interface DeletionPoint {
  readonly removed: Excerpt
  /**
   * The tracks on which the cut wrote the last removed keyframe again at its start, because its text goes on
   * after the cut. Restoring takes that keyframe back to its old place.
   */
  readonly carried: readonly ('transcription' | 'sections' | 'paragraphs')[]
}
