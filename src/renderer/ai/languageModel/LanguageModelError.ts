/*
 * Defines the error that the language model's callers receive, and builds it from its type alone
 * plus an optional cause for the log. The keys of the message table are also the permitted types,
 * so a new type needs its message there.
 */
import type { ModelFault } from '../../../protocols/languageModel'

const userMessages = {
  Cancelled: 'Request cancelled by user',
  ContentFiltered: 'Content Filtered',
  Stopped:
    'Not enough input data to generate script. OpenAI is asking for more information making it a multiple shot prompt.',
  BadResponse: 'Bad Response',
  UnknownError: 'An unknown error occurred while getting a request from OpenAI',
  UnhandledError: 'An unhandled exception was thrown',
}

export interface LanguageModelError {
  type: keyof typeof userMessages
  userMessage: string
  /** For the log. */
  internalError?: unknown
  /** Its cause, where a person can mend that. */
  fault?: ModelFault
}

/**
 * Derives the fault from the type: 'Stopped' and 'BadResponse' give 'misfit', 'Cancelled' gives
 * none.
 */
export const createModelError = (
  type: LanguageModelError['type'],
  internalError?: unknown,
): LanguageModelError => ({
  type,
  userMessage: userMessages[type],
  internalError,
  fault: type === 'Stopped' || type === 'BadResponse' ? 'misfit' : undefined,
})
