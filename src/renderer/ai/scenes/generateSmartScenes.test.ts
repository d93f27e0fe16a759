/*
 * Runs the search for scenes against a scripted model server that limits its input or output in
 * different ways, and expects the same forty scenes each time. The services and the sign-in are
 * set up once, before the tests, while each case starts a model of its own. That model answers by
 * reading the text it was sent, so a text that arrives in parts gets a fitting answer for each
 * part.
 */
import { afterAll, expect, test } from 'vitest'
import { getMember } from '../../../services/languageModel/outsideJson'
import {
  calls,
  type ModelRequest,
  refuses,
  ScriptedModel,
} from '../../../services/languageModel/testing/ScriptedModel'
import { startTestServices } from '../../../services/testing/startTestServices'
import { signInTo } from '../../foundation/cloud/testing/signInTo'
import { neverCanceled } from '../../foundation/tasks/cancellation'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { CustomAzureTokenCredential } from '../languageModel/CustomAzureTokenCredential'
import { generateSmartScenes } from './generateSmartScenes'

const shim = installNodeTestShim({ process: 'page' })
const services = await startTestServices()
await signInTo(services)
afterAll(async () => {
  await services.close()
  shim.dispose()
})
const credential = new CustomAzureTokenCredential({ token: services.token, expirationInSeconds: 1 })

/** Two hours of speech about forty topics, and where each begins. */
const topics = Array.from({ length: 40 }, (_, topic) => {
  const sentences = Array.from({ length: 45 }, (_, index) => `So item ${index} of ${topic} is about this .`)
  return [`Now topic number ${topic} begins .`, ...sentences].join(' ').split(' ')
})
const words = topics.flat().map((word, index) => ({ word, startTime: index, endTime: index + 1 }))
/**
 * Six tokens for the opening sentence and nine for each of the other 45 make 411 a topic, so topic
 * 2 is expected at 822.
 */
const scenes = topics.map((topic, index) => ({ title: `Topic ${index}`, startTime: topic.length * index }))

/** Like a model, it begins with a scene where its text begins. */
function findTopics({ messages }: ModelRequest) {
  const text = messages[1].content
  const starts = [...text.matchAll(/Now topic number (\d+) begins/g)]
  const sections = starts.map(([firstSentence, topic]) => ({ firstSentence, title: `Topic ${topic}` }))
  // A part that starts in the middle of a topic gets an extra scene there. The expected scenes
  // hold none of these, so they must be gone from the joined result.
  if (starts[0]?.index !== 0) {
    sections.unshift({ firstSentence: text.slice(0, text.indexOf('.')), title: 'Where a part begins' })
  }
  return { text, answer: { sections } }
}

const contextSize = 8000

test.each<[string, ScriptedModel['facts'] | undefined, (request: ModelRequest) => ReturnType<typeof calls>]>([
  ['takes all at once', undefined, request => calls(findTopics(request).answer)],
  [
    'tells its context in its list of models',
    { '/v1/models': { data: [{ id: 'scripted', max_model_len: contextSize }] } },
    request => calls(findTopics(request).answer),
  ],
  [
    'tells its context among its properties',
    { '/props': { default_generation_settings: { n_ctx: contextSize } } },
    request => calls(findTopics(request).answer),
  ],
  [
    'refuses long texts',
    undefined,
    request => {
      const { text, answer } = findTopics(request)
      return text.length > 9000 ? refuses(400, { type: 'exceed_context_size_error' }) : calls(answer)
    },
  ],
  [
    'cuts off long answers',
    undefined,
    request => {
      const { answer } = findTopics(request)
      const json = JSON.stringify(answer)
      // About six topics fit into 400 characters. Whatever is longer breaks off within the JSON,
      // with "length" as the reason.
      return json.length > 400 ? calls(json.slice(0, 400), 'length') : calls(json)
    },
  ],
])('two hours become titled scenes by a server that %s', async (_, facts, answer) => {
  const model = await ScriptedModel.startAndName()
  if (facts) model.facts = facts
  model.answer(answer)
  const found = await generateSmartScenes(words, credential, neverCanceled)
  expect(found._unsafeUnwrap()).toEqual(scenes)
  const lengths = model.requests.map(request => String(getMember(request.messages, 1, 'content')).length)
  // The whole text has over 50,000 characters, so requests that all stay under 24,000 show that
  // the context size was heeded.
  if (facts) expect(Math.max(...lengths)).toBeLessThan(3 * contextSize)
})
