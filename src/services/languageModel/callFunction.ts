import { findArguments } from './findCall'
import type { LanguageModel, Question } from './LanguageModel'
import { ModelFailure } from './ModelFailure'
import { findMisfit, parseJson, toFit } from './outsideJson'

export interface FunctionOrder<Arguments> extends Question {
  /** What the schema can't say. It is only given arguments that fit the schema. */
  findFault?(answer: Arguments): string | undefined
}

const noCall = 'the function was not called'

/**
 * The arguments with which the model calls the function, or null when it only talks. Small models are sloppy: one
 * whose answer doesn't fit is told what is wrong and asked once more.
 */
export async function callFunction<Arguments extends object>(
  model: LanguageModel,
  { findFault, ...question }: FunctionOrder<Arguments>,
  signal: AbortSignal,
): Promise<Arguments | null> {
  const { definition, instructions } = question

  async function ask(complaint = '') {
    const { given, isCutOff } = await model.ask(
      { ...question, instructions: instructions + complaint, isRepeated: complaint !== '' },
      signal,
    )
    // Some servers hand over the object instead of its text.
    const value = typeof given === 'string' ? parseJson(given) : given
    if (isCutOff && value === undefined) {
      throw new ModelFailure(502, 'cut_off', 'The answer of the language model was cut off at its limit.')
    }
    if (given === undefined) return { answer: null, fault: noCall }
    const answer = toFit(findArguments(value, definition), definition.parameters) as Arguments
    return { answer, fault: findMisfit(answer, definition.parameters) ?? findFault?.(answer) }
  }

  const first = await ask()
  if (!first.fault) return first.answer
  const { answer, fault } = await ask(
    `\n\nAn earlier answer could not be used: ${first.fault}. ${describeForm(question)}`,
  )
  if (fault === noCall) return null
  if (fault) throw new ModelFailure(502, 'misfit', `The answer of the language model doesn't fit: ${fault}.`)
  return answer
}

/** For a model that isn't shown the function, or doesn't know how to call one. */
export const describeForm = ({ definition }: Pick<Question, 'definition'>) =>
  `Answer with nothing but the JSON arguments of the function "${definition.name}". Their schema: ${JSON.stringify(definition.parameters)}`
