import { err, ok, type Result } from 'neverthrow'
import { generativeAudioPaths as paths, type ServiceVoiceClone } from '../../../protocols/generativeAudio'
import { ResponseError } from '../../foundation/cloud/http'
import { http_service_default as http } from '../../foundation/cloud/httpService'
import { getServiceUrl } from '../getServiceUrl'
import { errorForStatus, generationError, type TtsError } from '../TtsError'
import {
  cloneErrors,
  DEFAULT_TTS_CLONE_PROVIDER,
  type VoiceCloneRecord,
  type VoiceCloneService,
} from './VoiceCloneService'

export const realCloneService: VoiceCloneService = {
  getCloneScript: () =>
    attempt(cloneErrors.noScript.message, () => http.getWithNvxAuthToken(getServiceUrl(paths.cloneScript))),

  createClone: (recording, scriptVersion, name) =>
    attempt(cloneErrors.notCreated.message, () =>
      http.postFormWithNvxAuthToken(getServiceUrl(paths.clones), {
        recording: new Blob([recording], { type: 'audio/wav' }),
        version: String(scriptVersion),
        name,
      }),
    ),

  getCloneStatus: createId =>
    attempt('Failed to retrieve voice clone status.', async () => {
      const clone = await http.getWithNvxAuthToken<ServiceVoiceClone>(getCloneUrl(createId))
      return clone && toRecord(clone)
    }),

  getClones: () =>
    attempt('Failed to retrieve voice clones.', async () => {
      const clones = await http.getWithNvxAuthToken<ServiceVoiceClone[]>(getServiceUrl(paths.clones))
      return clones?.map(toRecord)
    }),

  deleteClone: id =>
    attempt('Failed to delete voice clone.', async () => {
      await http.deleteWithNvxAuthToken(getCloneUrl(id))
      return true as const
    }),
}

export function toTtsError(error: unknown, message: string): TtsError {
  if (!(error instanceof ResponseError)) return generationError(message)
  return { ...errorForStatus(error.status, message), status: error.status }
}

const getCloneUrl = (id: string) => getServiceUrl(paths.clone(encodeURIComponent(id)))

const toRecord = (clone: ServiceVoiceClone): VoiceCloneRecord => ({
  ...clone,
  provider: DEFAULT_TTS_CLONE_PROVIDER,
})

async function attempt<Value>(
  message: string,
  request: () => Promise<Value | null | undefined>,
): Promise<Result<Value, TtsError>> {
  try {
    const value = await request()
    return value ? ok(value) : err(generationError(message))
  } catch (error) {
    console.error(message, error)
    return err(toTtsError(error, message))
  }
}
