import type { VolumeLevels } from '../Fenra'
import type { Clips } from './Clips'
import type { DeletionPoint } from './deletionPoints'
import type { Keyframes } from './Keyframes'
import type { PictureClip, SoundClip } from './Timeline'

/** A piece cut or copied out of a timeline, timed from its own start. */
export interface Excerpt {
  readonly sound: Clips<SoundClip>
  readonly pictures: Clips<PictureClip>
  readonly transcription: Keyframes<string>
  readonly sections: Keyframes<string>
  readonly paragraphs: Keyframes<string>
  readonly volume: Keyframes<VolumeLevels>
  readonly deletionPoints: Keyframes<DeletionPoint>
}
