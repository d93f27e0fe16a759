/*
 * Sends one prompt to the language model and returns the arguments of the function call it answers
 * with. requestChatCompletion does the asking and may be repeated when the connection breaks.
 * Errors arrive in two ways: as an err for an answer that was understood but is unusable, and as
 * an exception, which classify turns into the same kind of error.
 */
import { err, type Result } from 'neverthrow'
import { contentFilter, type FunctionDefinition, isModelFault } from '../../../protocols/languageModel'
import { askAgainWhenBroken } from '../../foundation/cloud/retriedRequests'
import type { CustomAzureTokenCredential } from './CustomAzureTokenCredential'
import { createModelError, type LanguageModelError } from './LanguageModelError'
import { type GatewayClient, GatewayError } from './postToGateway'
import { type ChatParams, requestChatCompletion } from './requestChatCompletion'

/**
 * A GatewayError without a status means that no response came. A refusal such as 502 has a status
 * and isn't repeated.
 */
const isBrokenConnection = (error: unknown) => error instanceof GatewayError && error.status === undefined

export interface LanguageModelPrompt {
  systemPrompt: string
  userPrompt: string
  functionDefinition: FunctionDefinition
}

export type OpenAIParams = ChatParams & Omit<GatewayClient, 'credential'>

/** Every use of the language model: the arguments with which it calls the prompt's function, as JSON. Never throws. */
export async function getResponseForPrompt(
  { systemPrompt, userPrompt, functionDefinition }: LanguageModelPrompt,
  params: OpenAIParams,
  credential: CustomAzureTokenCredential,
): Promise<Result<string, LanguageModelError>> {
  const messages = [
    { role: 'user', content: userPrompt },
    { role: 'system', content: systemPrompt },
  ]
  try {
    const call = await askAgainWhenBroken(
      () => requestChatCompletion({ ...params, credential }, params, messages, functionDefinition),
      params.cancelSignal,
      isBrokenConnection,
    )
    // An err passes through map untouched. Parsing proves that the arguments are JSON and removes
    // their spacing; broken text throws a SyntaxError, which becomes 'BadResponse'.
    return call.map(call => JSON.stringify(JSON.parse(call.function.arguments)))
  } catch (error) {
    return err(classify(error, params.cancelSignal))
  }
}

/**
 * The order of the tests matters. The signal comes first because a cancelled fetch rejects with an
 * AbortError, which would otherwise be reported as 'UnhandledError'.
 */
function classify(error: unknown, cancelSignal: AbortSignal): LanguageModelError {
  const { code, name } = (error ?? {}) as { code?: unknown; name?: unknown }
  if (cancelSignal.aborted) return createModelError('Cancelled', error)
  if (code === contentFilter) return createModelError('ContentFiltered', error)
  // A TypeError arises when the answer lacks an expected part, such as choices. Connection
  // failures have already become GatewayErrors by then.
  if (error instanceof TypeError || error instanceof SyntaxError)
    return createModelError('BadResponse', error)
  if (name === 'AbortError') return createModelError('UnhandledError', error)
  return { ...createModelError('UnknownError', error), fault: isModelFault(code) ? code : undefined }
}
