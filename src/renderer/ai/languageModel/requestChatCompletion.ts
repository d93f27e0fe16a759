/*
 * Makes one chat request and picks the function call out of the answer. The body is posted through
 * postToGateway, whose exceptions pass straight to the caller, while finish reasons and a missing
 * call become err results.
 */
import { err, ok, type Result } from 'neverthrow'
import {
  type ChatCompletion,
  type ChatMessage,
  type ChatRequest,
  contentFilter,
  type FunctionDefinition,
  getChatCompletionsPath,
  type ToolCall,
} from '../../../protocols/languageModel'
import { createModelError, type LanguageModelError } from './LanguageModelError'
import { type GatewayClient, postToGateway } from './postToGateway'

export interface ChatParams {
  modelName: string
  temperature?: number
  cancelSignal: AbortSignal
}

/** The model has to answer by calling the function. What goes wrong on the way there and back is thrown. */
export async function requestChatCompletion(
  client: GatewayClient,
  { modelName, temperature = 0, cancelSignal }: ChatParams,
  messages: readonly ChatMessage[],
  functionDefinition: FunctionDefinition,
): Promise<Result<ToolCall, LanguageModelError>> {
  const body: ChatRequest = {
    model: modelName,
    messages,
    temperature,
    tools: [{ type: 'function', function: functionDefinition }],
    tool_choice: 'required',
  }
  const path = getChatCompletionsPath(modelName)
  const completion = await postToGateway<ChatCompletion>(client, { path, body, signal: cancelSignal })
  // Every choice is examined before the first is used, so one that was filtered rejects the whole
  // answer even in second place. An answer without choices throws a TypeError here.
  for (const choice of completion.choices) {
    if (choice.finish_reason === contentFilter) return err(createModelError('ContentFiltered', choice))
    if (choice.finish_reason === 'stop') return err(createModelError('Stopped', choice))
  }
  // Only the first call of the first choice counts. A choice cut off with the reason 'length' and
  // no tool_calls gives undefined, hence 'UnknownError'.
  const call = completion.choices[0]?.message.tool_calls?.[0]
  return call?.type === 'function' ? ok(call) : err(createModelError('UnknownError', completion))
}
