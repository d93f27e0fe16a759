import type { Span } from '../editing/rippleEdits'
import type { Timeline } from '../timeline/Timeline'

export function withNormalization(timeline: Timeline, { start, end }: Span, normalization: number): Timeline {
  const sound = timeline.sound.changeBetween(start, end, clip => ({ ...clip, normalization }))
  return { ...timeline, sound }
}
