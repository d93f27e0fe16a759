import {
  audioFileMaxDurationSeconds,
  avatarResolutions,
  defaultAvatarOutputResolution,
} from '../../protocols/avatars'
import type { ReceivedForm } from '../frame/bodies'
import { Refusal } from '../frame/Refusal'
import { characters } from './drawing/characters'
import type { VideoOrder } from './video/renderVideo'

/** The colour that a project's canvas gets with its first avatar: the video's edges don't show on a wider one. */
export const DEFAULT_BACKGROUND = '#d2d2d2'

/** Refuses what this service can't make. `seconds` is what the client says, and good only for an estimate. */
export function readVideoOrder({ fields, files }: ReceivedForm): VideoOrder & { seconds: number } {
  const soundFile = files.get('AudioFile')?.path
  if (!soundFile || files.size > 1) throw new Refusal(400, 'One file is expected: AudioFile.')

  const seconds = Number(fields.get('AudioFileDurationSeconds'))
  if (!(seconds >= 0)) throw new Refusal(400, 'AudioFileDurationSeconds is no duration.')
  if (seconds > audioFileMaxDurationSeconds) throw new Refusal(413, 'The sound is too long.')

  const character = characters.find(({ id }) => id === fields.get('ActorId'))
  if (!character) throw new Refusal(400, 'There is no such actor.')

  const resolution = fields.get('OutputResolution') ?? defaultAvatarOutputResolution
  if (!avatarResolutions.some(known => known === resolution)) {
    throw new Refusal(400, 'There is no such resolution.')
  }
  const size = Number(resolution.slice(1))

  const background = readBackground(fields)
  const format = fields.get('OutputFormat') ?? 'mp4'
  if (format !== 'webm' && (format !== 'mp4' || !background)) {
    throw new Refusal(400, 'A video is "webm" or, unless it is transparent, "mp4".')
  }
  return { character, framing: { width: size, height: size, background }, format, soundFile, seconds }
}

function readBackground(fields: ReceivedForm['fields']): string | null {
  if (fields.has('StyleId') || fields.has('BackgroundSourceUrl')) {
    throw new Refusal(400, 'This service has neither styles nor background pictures.')
  }
  if (fields.get('Transparent') === 'true') return null
  const color = fields.get('BackgroundColor') ?? DEFAULT_BACKGROUND
  // It becomes part of the drawing's text.
  if (!/^#[\da-f]{6}$/i.test(color)) throw new Refusal(400, 'BackgroundColor is written as #rrggbb.')
  return color
}
