import { expect, test } from 'vitest'
import { TranscriptItem, type TranscriptItemProperties } from './TranscriptItem'
import { at, word } from './testing/speech'

type Kind = 'word' | 'gap' | 'hesitation' | 'placeholder' | 'untranscribed'

function kindOf(item: TranscriptItem): Kind {
  if (!item.isTranscribed) return 'untranscribed'
  if (item.isPlaceholder) return 'placeholder'
  if (item.isHesitation) return 'hesitation'
  return item.isGap ? 'gap' : 'word'
}

test.each<[Partial<TranscriptItemProperties>, Kind, string, string]>([
  [{ text: 'hello' }, 'word', 'hello', 'hello'],
  [{ text: '...' }, 'word', '...', '...'],
  [{ text: '' }, 'gap', '%GAP', '…'],
  [{ text: '%SILENCE' }, 'gap', '%SILENCE', '…'],
  [{ text: 'Um' }, 'hesitation', 'Um', 'Um'],
  [{ text: 'äh', lang: 'de-DE' }, 'hesitation', 'äh', 'äh'],
  [{ text: 'äh' }, 'word', 'äh', 'äh'],
  [{ text: '', isHesitation: true }, 'hesitation', '%HESITATION', '●'],
  [{ text: '', isPlaceholder: true }, 'placeholder', '%EDIT_PLACEHOLDER', ''],
  [{ text: 'hello', isTranscribed: false }, 'untranscribed', '%NOT_TRANSCRIBED', '[...]'],
])('%o is a %s', (properties, kind, text, displayText) => {
  const item = new TranscriptItem({ start: at(0), end: at(1), ...properties })
  expect(kindOf(item)).toBe(kind)
  expect(item).toMatchObject({ text, displayText, lastText: displayText, isValid: kind === 'word' })
})

test('a keyframe holds only what differs from a plain word', () => {
  const hello = word('hello', 0, 1, { id: 'abcdefgh' })
  expect(hello.toFenraDataString()).toBe('{"id":"abcdefgh","text":"hello"}')
  const edited = hello.modifiedCopy({ text: 'Grüß "Gott"', lang: 'de-DE', scriptOnly: true, isRepeat: true })
  const keyframe = edited.toFenraDataString()
  expect(keyframe).toBe(
    '{"id":"abcdefgh","text":"Grüß \\"Gott\\"","isRepeat":true,"scriptOnly":true,"lastText":"hello","lang":"de-DE"}',
  )
  expect(TranscriptItem.fromFenraDataString(keyframe, edited.start, edited.end)).toEqual(
    edited.modifiedCopy({ parsingKey: keyframe }),
  )
})

test('a copy follows its new text, but a pause stays a pause', () => {
  expect(word('um', 0, 1).modifiedCopy({ text: 'the' })).toMatchObject({ isHesitation: false, isValid: true })
  expect(word('the', 0, 1).modifiedCopy({ text: 'um' })).toMatchObject({
    isHesitation: true,
    lastText: 'the',
  })
  expect(word('', 0, 1).modifiedCopy({ text: 'the' })).toMatchObject({ isGap: true, displayText: '…' })
  expect(word('', 0, 1).modifiedCopy({ text: 'the', isGap: false }).displayText).toBe('the')
})

test('splitting leaves no sliver', () => {
  const item = word('hello', 1, 2)
  const describe = (pieces: TranscriptItem[]) =>
    pieces.map(({ id, start, end }) => [start.userTime, end.userTime, id === item.id])
  expect(describe(item.split(1.5))).toEqual([
    [1, 1.5, false],
    [1.5, 2, false],
  ])
  expect(describe(item.split(1.995, 0.01))).toEqual([[1, 1.995, true]])
  expect(describe(item.split(1.005, 0.01))).toEqual([[1.005, 2, true]])
  expect(item.split(2)).toEqual([item])
})

test.each([
  [[1, 2], { isSelected: true }],
  [[1.5, 3], { isSelected: false, partialSelection: { start: 0.5, end: 1 } }],
  [[2, 3], { isSelected: false }],
])('selecting %o of an item from 1 to 2', ([start, end], state) => {
  expect(word('hello', 1, 2).getSelectionState([at(start).editTime, at(end).editTime])).toEqual(state)
})
