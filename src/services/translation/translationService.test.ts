import { afterAll, expect, test, vi } from 'vitest'
import type { LanguageModel } from '../languageModel/LanguageModel'
import { calls, type Script, ScriptedModel, talks, translates } from '../languageModel/testing/ScriptedModel'
import { startTestServices } from '../testing/startTestServices'
import { Translator } from './Translator'
import { translationService } from './translationService'

const services = await startTestServices([translationService])
afterAll(services.close)

async function translate(text: string, query = 'to=es', signal?: AbortSignal) {
  const body = JSON.stringify([{ text }])
  const response = await services.fetch(`/acs/translate?api-version=3.0&${query}`, {
    method: 'POST',
    body,
    signal,
  })
  const answer = await response.json()
  return response.ok ? answer[0].translations : response.status
}

const shout = (sentence: string) => sentence.toUpperCase()

test('the marks keep their places, whatever the model does with order, line ends and marks of its own', async () => {
  const model = await ScriptedModel.startAndName()
  model.ways = ['has one slot']
  model.answer(
    translates(
      (sentence, language) => `${language}:\n|||${sentence} `,
      list => list.toReversed(),
    ),
  )
  expect(await translate('One $&. Two? ||| … |||Three ||| ', 'to=pt&to=de')).toEqual(
    [
      ['pt', 'Brazilian Portuguese'],
      ['de', 'German'],
    ].map(([to, name]) => ({ to, text: `${name}: One $&. ${name}: Two? ||| … |||${name}: Three ||| ` })),
  )
  expect(JSON.stringify(model.requests)).not.toContain('|')
})

test('sentences end at marks and lines, but not behind a short form', async () => {
  const model = await ScriptedModel.startAndName()
  model.answer(translates(shout))
  await translate('A heading\nSmith met Dr . Jones in the U.S. They left.\n你好。再见！')
  const { sentences } = JSON.parse(model.requests[0].messages[1].content)
  expect(sentences.map(({ text }: { text: string }) => text)).toEqual([
    'A heading',
    'Smith met Dr . Jones in the U.S.',
    'They left.',
    '你好。',
    '再见！',
  ])
})

test('many sentences go in batches', async () => {
  const model = await ScriptedModel.startAndName()
  model.answer(translates(shout))
  const text = Array.from({ length: 30 }, (_, index) => `This is sentence ${index}.`).join(' ')
  expect([await translate(text), model.requests.length]).toEqual([[{ to: 'es', text: shout(text) }], 3])
})

test('when thousands of captions are asked for again, the model is not', async () => {
  const translator = new Translator()
  const ask = vi.fn<LanguageModel['ask']>(async () => ({
    given: { translations: [{ number: 1, text: 'Sí' }] },
    isCutOff: false,
  }))
  const model: LanguageModel = { id: 'quick', ask, findContextSize: async () => undefined }
  const captions = Array.from({ length: 3000 }, (_, index) => `Caption ${index}.`)
  for (const caption of [...captions, ...captions]) {
    await translator.translateTexts(model, [caption], 'es', new AbortController().signal)
  }
  expect(ask).toHaveBeenCalledTimes(captions.length)
})

test.each<[string, Script, number[]]>([
  ['drops a sentence', translates(shout, list => list.slice(1)), [2, 1]],
  ['gives one twice instead of another', translates(shout, ([first]) => [first, first]), [2, 1]],
  ['splits one', translates(shout, list => [...list, { number: 3, text: 'More.' }]), [2, 2]],
  ['leaves them empty', translates(() => ' '), [2, 2]],
])('a model that %s is asked for what is missing', async (_, sloppy, counts) => {
  const model = await ScriptedModel.startAndName()
  model.answer(sloppy, translates(shout))
  expect(await translate('One. Two.')).toEqual([{ to: 'es', text: 'ONE. TWO.' }])
  const asked = model.requests.map(({ messages }) => JSON.parse(messages[1].content).sentences.length)
  expect(asked).toEqual(counts)
})

test.each<[string, Script]>([
  ['talks', talks],
  ['translates nothing', translates(() => ' ')],
])('a model that only %s has failed', async (_, useless) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const model = await ScriptedModel.startAndName()
  model.answer(useless)
  expect(await translate('One. Two.')).toBe(502)
})

test('sentences that are too many for the model at once go in halves', async () => {
  const model = await ScriptedModel.startAndName()
  const translateAll = translates(shout)
  model.answer(request =>
    JSON.parse(request.messages[1].content).sentences.length > 1
      ? calls('{"translations": [', 'length')
      : translateAll(request),
  )
  expect(await translate('One. Two. Three.')).toEqual([{ to: 'es', text: 'ONE. TWO. THREE.' }])
})

test('what takes longer than the client waits goes on, until the client leaves', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const patience = new AbortController()
  const timeout = vi
    .spyOn(AbortSignal, 'timeout')
    .mockImplementation(time => (time < 30_000 ? patience : new AbortController()).signal)
  const model = await ScriptedModel.startAndName()
  const { promise: thought, resolve: think } = Promise.withResolvers<void>()
  const translateAll = translates(shout)
  model.answer(request => thought.then(() => translateAll(request)))

  const first = translate('Slow.')
  await expect.poll(() => model.openCount).toBe(1)
  patience.abort()
  expect(await first).toBe(503)
  timeout.mockRestore()
  const second = translate('Slow.')
  think()
  expect([await second, model.requests.length]).toEqual([[{ to: 'es', text: 'SLOW.' }], 1])

  model.answer('hang')
  const leaving = new AbortController()
  const third = translate('Never.', 'to=es', leaving.signal).catch(error => error.name)
  await expect.poll(() => model.openCount).toBe(1)
  leaving.abort()
  expect(await third).toBe('AbortError')
  await expect.poll(() => model.openCount).toBe(0)
})
