import { expect, test, vi } from 'vitest'
import { hearTwice } from './hearTwice'
import type { SpeechStretch } from './SpeechFinder'

/** The first is found early, and then grows. */
const stretches = [
  { start: 0, end: 4, mayGrow: true },
  { start: 0, end: 9 },
  { start: 10, end: 19 },
] as SpeechStretch[]

interface Hearings {
  inHaste?: (stretch: SpeechStretch) => string | Promise<string>
  again: (stretch: SpeechStretch, onDraft: (text: string) => void) => string | Promise<string>
  patience?: Promise<void>
}

/** Gives the final words. */
async function listen({ inHaste = ({ end }) => `hasty${end}`, again, patience }: Hearings) {
  const final: string[] = []
  await hearTwice(
    {
      reader: {
        async read(stretch, { isHurried, onDraft }) {
          const asWords = (text: string) => [{ ...stretch, text }]
          return asWords(
            await (isHurried ? inHaste(stretch) : again(stretch, text => onDraft!(asWords(text)))),
          )
        },
      },
      stretches: (async function* () {
        yield* stretches
      })(),
      patience: patience ?? new Promise(() => {}),
      send: (words, isFinal) => isFinal && final.push(...words.map(word => word.text)),
    },
    {},
  )
  return final.join(' ')
}

const never = new Promise<string>(() => {})

test('the final words are those that were heard again', async () => {
  expect(await listen({ again: ({ end }) => `careful${end}` })).toBe('careful9 careful19')
})

test('where hearing again has failed, the hasty words stay', async () => {
  vi.spyOn(console, 'error').mockImplementationOnce(() => {})
  const again = ({ end }: SpeechStretch) =>
    end === 9 ? Promise.reject(new Error('Out of memory')) : `careful${end}`
  expect(await listen({ again })).toBe('hasty9 careful19')
})

test('after the stop, better words are waited for only so long, and the hasty ones to their end', async () => {
  const late = Promise.withResolvers<string>()
  const again = (_: SpeechStretch, onDraft: (text: string) => void) => {
    onDraft('better')
    late.resolve('late')
    return never
  }
  const inHaste = ({ end }: SpeechStretch) => (end === 19 ? late.promise : 'hasty')
  expect(await listen({ inHaste, again, patience: Promise.resolve() })).toBe('better late')
})

test('what nobody could hear is a failure', async () => {
  const fail = () => Promise.reject(new Error('Out of memory'))
  await expect(listen({ inHaste: fail, again: () => never })).rejects.toThrow('Out of memory')
})
