import { type ChatMessage, contentFilter, type FunctionDefinition } from '../../protocols/languageModel'
import { ModelFailure } from './ModelFailure'
import type { NamedModel } from './namedModel'
import { findMisfit, getMember, parseJson } from './outsideJson'
import { createFilterFailure, postToModel } from './postToModel'

export interface FunctionOrder<Arguments> {
  messages: readonly ChatMessage[]
  definition: FunctionDefinition
  temperature: number
  /** What the schema can't say. It is only given arguments that fit the schema. */
  findFault?(answer: Arguments): string | undefined
}

const noCall = 'the function was not called'

/**
 * The arguments with which the model calls the function, or null when it only talks. Small models are sloppy: one
 * whose answer doesn't fit is told what is wrong and asked once more.
 */
export async function callFunction<Arguments extends object>(
  model: NamedModel,
  { messages, definition, temperature, findFault }: FunctionOrder<Arguments>,
  signal: AbortSignal,
): Promise<Arguments | null> {
  async function ask(...complaints: ChatMessage[]) {
    const completion = await postToModel(
      model,
      {
        messages: [...messages, ...complaints],
        temperature,
        tools: [{ type: 'function', function: definition }],
        tool_choice: 'required',
      },
      signal,
    )
    const choice = getMember(completion, 'choices', 0)
    if (getMember(choice, 'finish_reason') === contentFilter) throw createFilterFailure()
    const given = getMember(choice, 'message', 'tool_calls', 0, 'function', 'arguments')
    // Some servers hand over the object instead of its text.
    const answer = (typeof given === 'string' ? parseJson(given) : given) as Arguments
    if (given === undefined) return { answer, fault: noCall }
    return { answer, fault: findMisfit(answer, definition.parameters) ?? findFault?.(answer) }
  }

  const first = await ask()
  if (!first.fault) return first.answer
  const content = `An earlier answer could not be used: ${first.fault}. Answer by calling ${definition.name}, exactly as its schema says.`
  const { answer, fault } = await ask({ role: 'user', content })
  if (fault === noCall) return null
  if (fault) throw new ModelFailure(502, 'misfit', `The answer of the language model doesn't fit: ${fault}.`)
  return answer
}
