import { afterAll, expect, test, vi } from 'vitest'
import { type Script, ScriptedModel, talks, translates } from '../languageModel/testing/ScriptedModel'
import { startTestServices } from '../testing/startTestServices'
import { translationService } from './translationService'

const services = await startTestServices([translationService])
afterAll(services.close)

async function translate(text: string, query = 'to=es') {
  const body = JSON.stringify([{ text }])
  const response = await services.fetch(`/acs/translate?api-version=3.0&${query}`, { method: 'POST', body })
  const answer = await response.json()
  return response.ok ? answer[0].translations : response.status
}

const shout = (sentence: string) => sentence.toUpperCase()

test('the marks keep their places, whatever the model does with order, line ends and marks of its own', async () => {
  const model = await ScriptedModel.startAndName()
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

test('many sentences go in batches', async () => {
  const model = await ScriptedModel.startAndName()
  model.answer(translates(shout))
  const text = Array.from({ length: 30 }, (_, index) => `This is sentence ${index}.`).join(' ')
  expect([await translate(text), model.requests.length]).toEqual([[{ to: 'es', text: shout(text) }], 3])
})

test.each<[string, Script]>([
  ['drops a sentence', translates(shout, list => list.slice(1))],
  ['gives one twice instead of another', translates(shout, ([first]) => [first, first])],
  ['adds one', translates(shout, list => [...list, { number: 3, text: 'More.' }])],
  ['leaves them empty', translates(() => ' ')],
  ['talks', talks],
])('a model that %s gets one more try', async (_, sloppy) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const model = await ScriptedModel.startAndName()
  model.answer(sloppy, translates(shout), sloppy)
  expect(await translate('One. Two.')).toEqual([{ to: 'es', text: 'ONE. TWO.' }])
  expect([await translate('One. Two.'), model.requests.length]).toEqual([502, 4])
})
