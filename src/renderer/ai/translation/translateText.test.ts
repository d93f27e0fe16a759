import { expect, onTestFinished, test, vi } from 'vitest'
import { pretendAccessToken } from '../../foundation/cloud/testing/pretendAccessToken'
import { neverCanceled } from '../../foundation/tasks/cancellation'
import { splitIntoPieces } from './splitIntoPieces'
import { translateText } from './translateText'

const inBoth = (text: unknown) => Response.json([{ translations: ['es', 'de'].map(to => ({ to, text })) }])

async function translate(text: string[], answer: (text: string) => Response | Promise<Response>) {
  onTestFinished(pretendAccessToken('token'))
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (_, request) =>
    answer(JSON.parse(request!.body as string)[0].text),
  )
  const result = await translateText({ text, targetLanguages: ['es', 'de'], timeout: 600_000 }, neverCanceled)
  return result.isOk() ? result.value.get('de') : result.error
}

test('a long text goes in pieces and comes back in its place, with one request at a time', async () => {
  const texts = ['First', 'A sentence. '.repeat(2500).trim(), ...'abcdef']
  const open = new Set<string>()
  const sent: { length: number; atOnce: number }[] = []
  const translated = await translate(texts, async text => {
    sent.push({ length: text.length, atOnce: open.add(text).size })
    await new Promise(setImmediate)
    open.delete(text)
    return inBoth(text.toUpperCase())
  })
  expect(translated).toEqual(texts.map(text => text.toUpperCase()))
  expect(sent.map(({ length }) => length).slice(0, 4)).toEqual([5, 24_995, 5003, 1])
  expect(Math.max(...sent.map(({ atOnce }) => atOnce))).toBe(1)
})

test.each([
  ['One. Two! Three? Rest', ['One. Two!', 'Three? Rest']],
  ['no marks in all of this', ['no marks', 'in all', 'of this']],
  ['3.5 m. Or 2.5 m.', ['3.5 m.', 'Or 2.5 m.']],
  ['a abcdefghijklmnopq b', ['a', 'abcdefghij', 'klmnopq b']],
])('"%s" is cut without a loss', (text, pieces) => {
  expect(splitIntoPieces(text, text.includes('marks') ? 10 : 11)).toEqual(pieces)
})

test.each([
  ['IncompleteProviderResponseError', (text: string) => inBoth(text === 'b' ? null : text)],
  ['EmptyProviderResponseError', () => inBoth('')],
  ['TranslationProviderError', () => Response.json({ error: { code: 400 } })],
  ['TranslationProviderError', () => Response.json({ text: 'no list' })],
])('answer %# fails with %s', async (error, answer) => {
  expect(await translate(['a', 'b', 'c'], answer)).toBe(error)
})

test('a gateway that has died, or is busy, is asked again, and a slow one as often as it wants', async () => {
  const die = () => {
    throw new TypeError('Failed to fetch')
  }
  const slow = Array.from({ length: 5 }, () =>
    Response.json({ error: { code: 'still_translating' } }, { status: 503 }),
  )
  const answers = [new Response('', { status: 429 }), undefined, ...slow, inBoth('Ja')]
  expect(await translate(['Yes'], () => answers.shift() ?? die())).toEqual(['Ja'])
})
