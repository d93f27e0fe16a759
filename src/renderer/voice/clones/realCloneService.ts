/*
 * Sends the clone operations to the service over HTTP and checks the answers before they are
 * passed on. Each operation runs inside `attempt`, which turns a thrown error or an empty value
 * into an `err`, so callers get a Result and not a rejection. Clones that arrive are matched
 * against `drawableClone` and then completed by `toRecord`.
 */
import { err, ok, type Result } from 'neverthrow'
import {
  generativeAudioPaths as paths,
  type ServiceVoice,
  type ServiceVoiceClone,
  type VoiceCloneScript,
} from '../../../protocols/generativeAudio'
import { ResponseError } from '../../foundation/cloud/http'
import { http_service_default as http } from '../../foundation/cloud/httpService'
import { takeGoodParts } from '../../foundation/values/takeGoodParts'
import { getServiceUrl } from '../getServiceUrl'
import { listableVoice } from '../lists/TtsVoiceSummary'
import { errorForStatus, generationError, type TtsError } from '../TtsError'
import {
  cloneErrors,
  DEFAULT_TTS_CLONE_PROVIDER,
  type VoiceCloneRecord,
  type VoiceCloneService,
} from './VoiceCloneService'

export const realCloneService: VoiceCloneService = {
  getCloneScript: () =>
    attempt(cloneErrors.noScript.message, async () => {
      const answer = await http.getWithNvxAuthToken<VoiceCloneScript>(getServiceUrl(paths.cloneScript))
      // Passages that aren't strings are dropped, which the comparison of lengths below detects:
      // of two passages with one bad, 1 is left against 2, and the null becomes a failure in
      // `attempt`.
      const script = takeGoodParts<string[]>(answer?.script, [''])
      // Who read a part of it would be refused.
      return script?.length && script.length === answer?.script.length ? answer : null
    }),

  // The recording is wrapped again so that the form part has the type audio/wav, whatever type the
  // given blob has.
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
      const answer = await http.getWithNvxAuthToken(getCloneUrl(createId))
      const clone = takeGoodParts<ServiceVoiceClone>(answer, drawableClone)
      return clone && toRecord(clone)
    }),

  getClones: () =>
    attempt('Failed to retrieve voice clones.', async () => {
      const answer = await http.getWithNvxAuthToken(getServiceUrl(paths.clones))
      // Bad entries are left out, while an answer that isn't a list gives undefined and so a
      // failure. An empty list is truthy and counts as success.
      return takeGoodParts<ServiceVoiceClone[]>(answer, [drawableClone])?.map(toRecord)
    }),

  deleteClone: id =>
    attempt('Failed to delete voice clone.', async () => {
      await http.deleteWithNvxAuthToken(getCloneUrl(id))
      // Has to be truthy, since `attempt` takes a falsy value for a failure.
      return true as const
    }),
}

/**
 * Only a `ResponseError` has a status to pass on. Other errors, such as a lost connection, become
 * a general error with the message alone.
 */
export function toTtsError(error: unknown, message: string): TtsError {
  if (!(error instanceof ResponseError)) return generationError(message)
  return { ...errorForStatus(error.status, message), status: error.status }
}

/**
 * Encoding keeps the id a single path segment: 'a/b?' becomes 'a%2Fb%3F'.
 */
const getCloneUrl = (id: string) => getServiceUrl(paths.clone(encodeURIComponent(id)))

/** Anything else would end the page that draws it. */
const drawableClone = { createId: '', name: '', status: '' }

/**
 * A voice that can't be listed becomes undefined, but its clone is kept.
 */
const toRecord = (clone: ServiceVoiceClone): VoiceCloneRecord => ({
  ...clone,
  voice: takeGoodParts<ServiceVoice>(clone.voice, listableVoice),
  provider: DEFAULT_TTS_CLONE_PROVIDER,
})

async function attempt<Value>(
  message: string,
  request: () => Promise<Value | null | undefined>,
): Promise<Result<Value, TtsError>> {
  try {
    // Awaited inside the `try`, as a rejection would otherwise get past the `catch`.
    const value = await request()
    return value ? ok(value) : err(generationError(message))
  } catch (error) {
    console.error(message, error)
    return err(toTtsError(error, message))
  }
}
