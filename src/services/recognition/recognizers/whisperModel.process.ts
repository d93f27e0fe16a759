import { env } from '@huggingface/transformers'
import { answerQuestions } from '../../../engine/node/programs/Helpers'
import type { Speech } from './Recognizer'
import { Whisper } from './Whisper'

export interface WhisperQuestion {
  /** The same in all questions to one process. */
  readonly folder: string
  /** Without it the model is only loaded. */
  readonly speech?: Speech
}

Object.assign(env, { allowRemoteModels: false, useFSCache: false })
let whisper: Whisper | undefined

answerQuestions(async ({ folder, speech }: WhisperQuestion) => {
  whisper ??= await Whisper.load(folder)
  return speech ? whisper.transcribe(speech.samples, speech.language) : ''
})
