import { statusCodes } from '../foundation/constants'

/** Why speech, a list of voices or a voice clone couldn't be had. */
export interface TtsError {
  type:
    | 'ServiceUnavailable'
    | 'TtsForbiddenError'
    /** For legal reasons. */
    | 'TtsAccessRestricted'
    | 'TtsGenerationError'
    /** Never shown. */
    | 'TtsCanceled'
    | 'Unknown'
  message: string
  /** The one that the voice can't say. */
  sentence?: string
  /** Of the response; only where a voice clone was asked for. */
  status?: number
}

export const generativeAudioServiceUnavailable = 'Generative Audio Service unavailable.'

export const generationError = (message: string): TtsError => ({ type: 'TtsGenerationError', message })

export const toGenerationError = (thrown: unknown, fallbackMessage: string) =>
  generationError((thrown as Error | undefined)?.message || fallbackMessage)

export const canceledError = (message: string): TtsError => ({ type: 'TtsCanceled', message })

export const unavailableError = (): TtsError => ({
  type: 'ServiceUnavailable',
  message: generativeAudioServiceUnavailable,
})

export function errorForStatus(status: number | undefined, message: string): TtsError {
  if (status === statusCodes.unavailable) return unavailableError()
  if (status === statusCodes.forbidden) return { type: 'TtsForbiddenError', message }
  if (status === statusCodes.unavailableLegalReasons) return { type: 'TtsAccessRestricted', message }
  return generationError(message)
}
