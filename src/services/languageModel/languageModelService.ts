import {
  type ChatCompletion,
  type ChatMessage,
  type ChatRequest,
  type FunctionDefinition,
  generateTranscriptName,
  getChatCompletionsPath,
  splitTranscriptName,
} from '../../protocols/languageModel'
import { readJson } from '../frame/bodies'
import { Refusal } from '../frame/Refusal'
import type { Call, Service } from '../frame/Service'
import { callFunction, type FunctionOrder } from './callFunction'
import { type DividedTranscript, divideTranscript } from './divideTranscript'
import { estimateTokens } from './LanguageModel'
import { tellingModelFailures } from './ModelFailure'
import { hasLanguageModel, openLanguageModel } from './openLanguageModel'
import { getKind, getMember } from './outsideJson'
import { endOwnModel } from './own/OwnModel'

/** In tokens. Scripts have up to twenty paragraphs of 250 words. */
const longestScript = 12_000

/** Has a language model call the page's function, whichever model the page asks for. */
export const languageModelService: Service = (routes, context) => {
  context.onEnd(endOwnModel)
  routes.post(
    getChatCompletionsPath(':deployment'),
    tellingModelFailures(async call => {
      const order = await readOrder(call)
      const { name } = order.definition
      // Every import asks for this, and is to end quietly as one scene.
      if (name === splitTranscriptName && !hasLanguageModel()) {
        return call.json(toCompletion(name, { sections: [] }))
      }
      const model = await openLanguageModel()
      const { signal } = call.req.raw
      const answer =
        name === splitTranscriptName
          ? await divideTranscript(model, order as FunctionOrder<DividedTranscript>, signal)
          : await callFunction(model, order, signal)
      return call.json(toCompletion(name, answer))
    }),
    // The transcript of a whole day.
    { maxBytes: 2 ** 23 },
  )
}

const isMessage = (value: unknown): value is ChatMessage =>
  ['role', 'content'].every(name => typeof getMember(value, name) === 'string')

const isDefinition = (value: unknown): value is FunctionDefinition =>
  typeof getMember(value, 'name') === 'string' &&
  getKind(getMember(value, 'parameters', 'properties')) === 'object'

async function readOrder(call: Call): Promise<FunctionOrder<object>> {
  const { messages, tools, temperature } = await readJson<ChatRequest>(call)
  const definition = getMember(tools, 0, 'function')
  if (!Array.isArray(messages) || !messages.every(isMessage) || !isDefinition(definition)) {
    throw new Refusal(400, 'Messages and a function are expected.')
  }
  const names = Object.keys(definition.parameters.properties!)
  const gather = (isSystem: boolean) =>
    messages
      .filter(({ role }) => (role === 'system') === isSystem)
      .map(({ content }) => content)
      .join('\n\n')
  const text = gather(false)
  return {
    // The page sends its instructions last. Most chat templates drop or refuse them there.
    instructions: gather(true),
    text,
    definition,
    temperature: typeof temperature === 'number' ? temperature : 0,
    longestAnswer:
      definition.name === generateTranscriptName ? longestScript : 1000 + 2 * estimateTokens(text),
    // A schema that requires nothing would let an answer through whose names are all made up.
    findFault: answer => (names.some(name => name in answer) ? undefined : `${names[0]} is missing`),
  }
}

/** Made anew, so that nothing else of the endpoint's answer reaches the page. */
function toCompletion(name: string, answer: object | null): ChatCompletion {
  const role = 'assistant'
  if (!answer) return { choices: [{ finish_reason: 'stop', message: { role } }] }
  const call = { type: 'function', function: { name, arguments: JSON.stringify(answer) } }
  return { choices: [{ finish_reason: 'tool_calls', message: { role, tool_calls: [call] } }] }
}
