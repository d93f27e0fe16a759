import { statusCodes } from '../foundation/constants'
import { findFileProblem } from '../model/project/files/explainFileError'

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
  /** Why the sound can't be kept, for the user. */
  fileProblem?: string
  /** Of the response; only where a voice clone was asked for. */
  status?: number
}

export const generativeAudioServiceUnavailable = 'Generative Audio Service unavailable.'

export const generationError = (message: string): TtsError => ({ type: 'TtsGenerationError', message })

export const toGenerationError = (thrown: unknown, fallbackMessage: string) =>
  generationError((thrown as Error | undefined)?.message || fallbackMessage)

/** What failed, or rather what is wrong with the disk that the speech was to be written to. */
export function orFileProblem(error: TtsError, thrown: unknown): TtsError {
  const fileProblem = findFileProblem(thrown)
  return fileProblem ? { ...error, message: fileProblem, fileProblem } : error
}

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
