import { join } from 'node:path'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import {
  type FunctionDefinition,
  generateTranscriptName,
  getChatCompletionsPath,
  splitTranscriptName,
} from '../../../protocols/languageModel'
import { stillTranslating } from '../../../protocols/translation'
import { startTestServices } from '../../testing/startTestServices'
import { translationService } from '../../translation/translationService'
import { languageModelService } from '../languageModelService'
import { writeEmptyModel } from '../testing/writeEmptyModel'
import { endOwnModel } from './OwnModel'

const services = await startTestServices([languageModelService, translationService])
const file = writeEmptyModel(join(services.workFolder, 'empty.gguf'))
afterAll(services.close)
beforeEach(() => {
  vi.stubEnv('VERBOLO_LANGUAGE_MODEL_URL', '')
  vi.stubEnv('VERBOLO_LANGUAGE_MODEL_FILE', file)
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
})

const text = { type: 'string' }
const listOf = (name: string, properties: FunctionDefinition['parameters']['properties']) => ({
  type: 'object',
  properties: { [name]: { type: 'array', items: { type: 'object', properties } } },
})
const definitions = {
  [generateTranscriptName]: listOf('generated_sections', { section_content: text }),
  [splitTranscriptName]: listOf('sections', { firstSentence: text, title: text }),
  rewriteTranscript: { type: 'object', properties: { rewritten_transcript: text } },
}

async function ask(name: keyof typeof definitions, content = 'Cats', signal?: AbortSignal) {
  const body = JSON.stringify({
    messages: [
      { role: 'user', content },
      { role: 'system', content: 'Write' },
    ],
    tools: [{ type: 'function', function: { name, parameters: definitions[name] } }],
  })
  const response = await services.fetch(getChatCompletionsPath('any'), { method: 'POST', body, signal })
  const { choices, error } = await response.json()
  return error?.code ?? JSON.parse(choices[0].message.tool_calls[0].function.arguments)
}

/** Asks again as long as that goes on: on a busy machine it outlasts a request. */
async function translate(text: string): Promise<unknown> {
  const response = await services.fetch('/acs/translate?to=de', {
    method: 'POST',
    body: JSON.stringify([{ text }]),
  })
  const answer = await response.json()
  return answer.error?.code === stillTranslating ? translate(text) : answer
}

test('without a server, the model of its own answers in the form of each function', async () => {
  const said = expect.stringMatching(/^a+$/)
  expect(await ask(generateTranscriptName)).toEqual({ generated_sections: [{ section_content: said }] })
  expect(await ask(splitTranscriptName)).toEqual({ sections: [{ firstSentence: said, title: said }] })
  expect(await translate('Hello.')).toEqual([{ translations: [{ to: 'de', text: said }] }])
})

test('one request at a time is answered, and a cancelled one leaves the model to the next', async () => {
  const leaving = new AbortController()
  const first = ask('rewriteTranscript', 'Cats', leaving.signal).catch(error => error.name)
  const second = ask('rewriteTranscript', 'Dogs')
  leaving.abort()
  expect([await first, await second]).toEqual(['AbortError', { rewritten_transcript: expect.any(String) }])
})

test.each([
  ['a text that is too long', 'too_long', file],
  ['no model', 'no_language_model', 'none'],
  ['a broken file', 'not_running', import.meta.filename],
])('%s is told', async (_, code, chosen) => {
  await endOwnModel()
  vi.stubEnv('VERBOLO_LANGUAGE_MODEL_FILE', chosen)
  expect(await ask('rewriteTranscript', 'So many cats. '.repeat(1000))).toBe(code)
})
