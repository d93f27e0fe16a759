import type { Result } from 'neverthrow'
import type { ServiceVoiceClone, VoiceCloneScript } from '../../../protocols/generativeAudio'
import { statusCodes } from '../../foundation/constants'
import { generationError, type TtsError } from '../TtsError'

export const DEFAULT_TTS_CLONE_PROVIDER = 'elevenlabs'

export interface VoiceCloneRecord extends ServiceVoiceClone {
  provider: typeof DEFAULT_TTS_CLONE_PROVIDER
}

type Answer<Value> = Promise<Result<Value, TtsError>>

/** The real one, or the one in memory; `voiceClones.ts` chooses. Nothing here throws. */
export interface VoiceCloneService {
  getCloneScript(): Answer<VoiceCloneScript>
  /** `recording` is a WAV file of the script of that version. */
  createClone(recording: Blob, scriptVersion: number, name: string): Answer<{ createId: string }>
  getCloneStatus(createId: string): Answer<VoiceCloneRecord>
  getClones(): Answer<VoiceCloneRecord[]>
  /** By its create id or, once it is ready, its voice id. */
  deleteClone(id: string): Answer<true>
}

/** Callers tell these apart by their status. */
export const cloneErrors = {
  noScript: generationError('Failed to retrieve the voice clone script.'),
  notCreated: generationError('Failed to create voice clone.'),
  scriptChanged: {
    ...generationError('The voice clone script has been updated.'),
    status: statusCodes.conflict,
  },
  limitReached: {
    ...generationError('The maximum number of voice clones has been reached.'),
    status: statusCodes.unprocessableEntity,
  },
  notFound: { ...generationError('The voice clone record was not found.'), status: statusCodes.notFound },
} satisfies Record<string, TtsError>
