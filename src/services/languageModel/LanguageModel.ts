import type { FunctionDefinition } from '../../protocols/languageModel'

/** What a model is asked: to call one function. */
export interface Question {
  readonly instructions: string
  readonly text: string
  readonly definition: FunctionDefinition
  readonly temperature: number
  /** In tokens. Without a limit small models may repeat themselves until somebody stops them. */
  readonly longestAnswer: number
  /** The first answer was no use. */
  readonly isRepeated?: boolean
}

export interface ModelAnswer {
  /** The function's arguments or their JSON, of any shape. Nothing when the model has only talked. */
  readonly given: unknown
  /** The answer has reached a limit. It may be whole all the same. */
  readonly isCutOff: boolean
}

export interface LanguageModel {
  /** Tells it from other models. */
  readonly id: string
  /** The signal stops the model's work. Fails with a `ModelFailure`. */
  ask(question: Question, signal: AbortSignal): Promise<ModelAnswer>
  /** How many tokens question and answer may have together, where that is known. */
  findContextSize(signal: AbortSignal): Promise<number | undefined>
}

/** Rather too many: languages and models differ. */
export const estimateTokens = (text: string) => Math.ceil(Buffer.byteLength(text) / 3)
