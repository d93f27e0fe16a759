import { expect, test } from 'vitest'
import { LiveWords } from './LiveWords'

/** Each stretch lasts ten seconds, and each word one. */
const stretch = (number: number) => ({ start: 10 * number, end: 10 * number + 9.5 })
const speak = (number: number, text: string) =>
  text.split(' ').map((text, index) => ({ text, start: 10 * number + index, end: 10 * number + index + 1 }))

/** Gives what a client shows: the final words, a line, and those that may still change. */
function listen(take: (words: LiveWords) => void): string {
  const final: string[] = []
  let interim: string[] = []
  const words = new LiveWords((some, isFinal) => {
    const texts = some.map(word => word.text)
    if (isFinal) final.push(...texts)
    interim = isFinal ? [] : texts
  })
  take(words)
  return [...final, '|', ...interim].join(' ')
}

test.each<[string, (words: LiveWords) => void, string]>([
  [
    'all words are shown as soon as they were heard',
    words => {
      words.add(stretch(0), speak(0, 'So I'))
      words.add(stretch(1), speak(1, 'Yes.'))
    },
    '| So I Yes.',
  ],
  [
    'a stretch that was heard with more behind it gets other words',
    words => {
      words.add(stretch(0), speak(0, 'So I'))
      words.add({ start: 10, end: 12 }, speak(1, 'was.'))
      words.add(stretch(1), speak(1, 'went home.'))
    },
    '| So I went home.',
  ],
  [
    'those that were heard again are final, but for the last, whose full stop may go',
    words => {
      words.add(stretch(0), speak(0, 'So I went to the.'))
      words.add(stretch(1), speak(1, 'shop.'))
      words.revise(stretch(0), speak(0, 'So, um, I went to town.'))
    },
    'So, um, I went to | town shop.',
  ],
  [
    'a text takes the full stop of the one before',
    words => {
      words.revise(stretch(0), speak(0, 'I went home.'))
      words.revise(stretch(1), speak(1, 'or so'))
    },
    'I went home or | so',
  ],
  [
    'what comes in haste too late changes nothing',
    words => {
      words.revise(stretch(0), speak(0, 'I went'))
      words.add(stretch(0), speak(0, 'I want'))
    },
    'I | went',
  ],
  [
    'words that turn out to be none go',
    words => {
      words.add(stretch(0), speak(0, 'Thanks.'))
      words.revise(stretch(0), [])
    },
    '|',
  ],
  [
    "what couldn't be heard again stays as it is",
    words => {
      words.add(stretch(0), speak(0, 'One'))
      words.add(stretch(1), speak(1, 'two'))
      words.revise(stretch(1), speak(1, 'two, three'))
    },
    'One two, | three',
  ],
  [
    'after two minutes words are final as they are',
    words => {
      for (let number = 0; number < 13; number++) words.add(stretch(number), speak(number, `w${number}`))
      words.revise(stretch(0), speak(0, 'another'))
      words.add(stretch(13), speak(13, 'new'))
    },
    'w0 w1 w2 w3 w4 w5 w6 w7 w8 w9 w10 w11 | w12 new',
  ],
  [
    'also in the middle of a stretch',
    words => {
      words.add({ start: 0, end: 130 }, [...speak(0, 'first'), ...speak(12, 'last')])
      words.add({ start: 0, end: 145 }, [...speak(0, 'another'), ...speak(13, 'next')])
      words.revise({ start: 0, end: 145 }, speak(0, 'none'))
    },
    'first | last next',
  ],
  [
    'at the end all are final',
    words => {
      words.revise(stretch(0), speak(0, 'One two'))
      words.add(stretch(1), speak(1, 'three'))
      words.finish()
      words.revise(stretch(1), speak(1, 'four'))
    },
    'One two three |',
  ],
])('%s', (_name, take, shown) => {
  expect(listen(take)).toBe(shown)
})
