import type { CanvasColor, VolumeLevels } from '../../Fenra'
import type { Effect } from '../effects/Effect'
import { type Clip, Clips } from './Clips'
import type { DeletionPoint } from './DeletionPoint'
import { Keyframes } from './Keyframes'

/**
 * All that an edit can change, as one immutable value: undo keeps earlier timelines, a clone shares the
 * current one, and the player and the exporter can read it while it is being edited.
 */
export interface Timeline {
  readonly sound: Clips<SoundClip>
  /** As long as the sound. */
  readonly pictures: Clips<PictureClip>
  readonly transcription: Keyframes<string>
  readonly sections: Keyframes<string>
  readonly paragraphs: Keyframes<string>
  /** Always has a keyframe at 0. */
  readonly volume: Keyframes<VolumeLevels>
  /** Several can lie at one time; they are in the order in which their sound once stood. */
  readonly deletionPoints: Keyframes<DeletionPoint>
  readonly effects: readonly Effect[]
  readonly canvas: Canvas
  /** Linear output gain. */
  readonly gain: number
}

export interface SoundClip extends Clip {
  /** Linear gain that belongs to the media itself and travels with it. */
  readonly normalization: number
}

export interface PictureClip extends Clip {
  /** Shows the frame at `offset` all the time. */
  readonly held: boolean
  readonly scaledToFit: boolean
}

export interface Canvas {
  readonly width: number
  readonly height: number
  readonly color: CanvasColor
}

export const SILENCE: SoundClip = { source: null, offset: 0, normalization: 1 }
export const NO_PICTURE: PictureClip = { source: null, offset: 0, held: false, scaledToFit: false }

export const emptyTimeline: Timeline = {
  sound: Clips.empty(),
  pictures: Clips.empty(),
  transcription: Keyframes.empty(),
  sections: Keyframes.empty(),
  paragraphs: Keyframes.empty(),
  volume: Keyframes.at(0, { left: 1, right: 1 }),
  deletionPoints: Keyframes.empty(),
  effects: [],
  canvas: { width: 0, height: 0, color: { r: 0, g: 0, b: 0, a: 255 } },
  gain: 1,
}
