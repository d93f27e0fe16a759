import type { EditTime } from '../../times'
import { type VolumeSpan, volumeSpan } from '../volume/volumeLine'
import type { Clips } from './Clips'
import type { DeletionPoint } from './DeletionPoint'
import { Keyframes } from './Keyframes'
import type { PictureClip, SoundClip, Timeline } from './Timeline'

/** A piece cut or copied out of a timeline, timed from its own start. */
export interface Excerpt {
  readonly sound: Clips<SoundClip>
  readonly pictures: Clips<PictureClip>
  readonly transcription: Keyframes<string>
  readonly sections: Keyframes<string>
  readonly paragraphs: Keyframes<string>
  readonly volume: VolumeSpan
  readonly deletionPoints: Keyframes<DeletionPoint>
}

/** What lies from `start` to before `end`. Deletion points on its edges stay with what is around it. */
export function cutExcerpt(timeline: Timeline, start: EditTime, end: EditTime): Excerpt {
  return {
    sound: timeline.sound.between(start, end),
    pictures: timeline.pictures.between(start, end),
    transcription: timeline.transcription.between(start, end),
    sections: timeline.sections.between(start, end),
    paragraphs: timeline.paragraphs.between(start, end),
    volume: volumeSpan(timeline.volume, start, end),
    deletionPoints: timeline.deletionPoints.inside(start, end),
  }
}

/** What a copy takes along: sound, pictures, volume, words and paragraph breaks, but no scenes. */
export function copyExcerpt(timeline: Timeline, start: EditTime, end: EditTime): Excerpt {
  const excerpt = cutExcerpt(timeline, start, end)
  const firstWord = timeline.transcription.valueInForceAt(start)
  return {
    ...excerpt,
    transcription: firstWord === undefined ? excerpt.transcription : excerpt.transcription.with(0, firstWord),
    sections: Keyframes.empty(),
    // Where the copy is pasted, its first paragraph joins the one that is there.
    paragraphs: excerpt.paragraphs.without(0),
    deletionPoints: Keyframes.empty(),
  }
}
