import { expect, test } from 'vitest'
import { seededRandom } from '../../../../engine/testing/seededRandom'
import { PauseProcessor } from '../pauses/PauseProcessor'
import { evaluateSectionTtsRegeneration } from '../speech/sentenceHashes'
import { Transcript } from '../Transcript'
import { openTestProject } from '../testing/openTestProject'
import { speech, units, word } from '../testing/speech'
import { groupSections } from './groupSections'

test.each([
  ['paragraphs start at the first word behind their time', [0, 4, 8, 9], [0], [0, 5, 7], '0 4 / 8 / 9'],
  ['the first paragraph may be empty', [6, 7], [0], [0, 5], ' / 6 7'],
  ['a paragraph passes at most one scene start', [0, 15, 20], [0, 10, 12], [0, 10, 20], '0 # 15 # 20'],
  ['without scene starts all is one scene', [0, 5], [], [0, 5], '0 / 5'],
])('%s', (_, wordTimes, sectionTimes, paragraphTimes, expected) => {
  const items = wordTimes.map(time => word(String(time), time, time + 1))
  const records = sectionTimes.map(time => ({ startTime: units(time) }))
  const sections = groupSections(items, records, paragraphTimes.map(units), units(100))
  const text = sections.map(({ paragraphs }) =>
    paragraphs.map(words => words.map(w => w.text).join(' ')).join(' / '),
  )
  expect(text.join(' # ')).toBe(expected)
})

test('a second paragraph start at one place makes a scene with the voice of the one before', () => {
  const { sections, edit, show } = openTestProject('a 1 b 1')
  const ttsData = { config: 'Ada', sentenceHashes: ['1'] }
  sections.modifySectionAtTime(0, { ttsData, isTranscribed: true, isAligned: false, sectionTitle: 'Intro' })
  edit(() => sections.addParagraphAtTime(units(1)))
  expect(show()).toBe('a / b')
  edit(() => sections.addParagraphAtTime(units(1)))
  expect(show()).toBe('a # b')
  const data = { ttsData: { config: 'Ada', sentenceHashes: [expect.any(String)] }, isTranscribed: true }
  expect(sections.getSectionKeyframeDataAtTime(units(1))).toEqual(data)
  edit(() => sections.addParagraphAtTime(units(1)))
  expect(show()).toBe('a # b')
})

test('moves are refused before anything changes', () => {
  const { sections } = openTestProject('a 1 b 1')
  sections.addSectionAtTime(units(1), { sectionTitle: 'Two' })
  expect(() => sections.moveSection(5, 6)).toThrow(
    'Cannot move section from time 5 to 6 since no section was found',
  )
  expect(() => sections.moveSection(0, units(1))).toThrow('since there is already a section at')
  sections.moveSection(units(1), units(1.5))
  expect(sections.getSectionTimes()).toEqual([0, units(1.5)])
  expect(sections.getSectionTitle(units(1.5), 'en')).toBe('Two')
})

test('a paragraph time given twice starts a paragraph, not a scene', () => {
  const { sections } = openTestProject('a 1 b 1')
  sections.updateSectionAndParagraphTimes([], [0], [0, units(1), units(1)])
  expect(sections.getSectionTimes()).toEqual([0])
  expect(sections.getParagraphTimes()).toEqual([0, units(1)])
})

test.each([
  ['keeps scenes and paragraphs on their words', 'x 0.5 a 0.5 b 1 c 1 d 1', 'x a / b # c d', ['One', 'Two']],
  ['keeps the first scene without its first word', 'x 1 b 1 c 1 d 1', 'x / b # c d', ['One', 'Two']],
  ['gives the beginning to a scene that comes first now', 'c 2 d 2', 'c d', ['Two']],
  ['drops a scene without its first word', 'a 1 b 1 d 2', 'a / b d', ['One']],
])('a rewrite of the words %s', (_, description, expected, titles) => {
  const { model, sections, edit, find, show } = openTestProject('a 1 b 1 c 1 d 1')
  edit(() => {
    sections.modifySectionAtTime(0, { sectionTitle: 'One' })
    sections.addParagraphAtTime(units(1))
    sections.addSectionAtTime(units(2), { sectionTitle: 'Two' })
  })
  const ids = Object.fromEntries(['a', 'b', 'c', 'd'].map(text => [text, find(text).id]))
  const rewritten = speech(description).map(item => item.modifiedCopy({ id: ids[item.text] ?? item.id }))
  edit(() => model.replaceTranscript(new Transcript(rewritten, false)))
  expect(show()).toBe(expected)
  expect(sections.getSectionTimes().map(time => sections.getSectionTitle(time, 'en'))).toEqual(titles)
  expect(sections.getSectionTimes()[0]).toBe(0)
})

test('scenes move with their words when pauses are merged', () => {
  const random = seededRandom()
  for (let round = 0; round < 40; round++) {
    const description = Array.from(
      { length: 12 },
      (_, i) => `${random.pick([`w${i}`, `w${i}`, '_', ',', '.'])} ${random.pick([0.1, 0.4, 0.8, 1.1])}`,
    )
    const { project, model, sections, edit, show } = openTestProject(description.join(' '))
    for (const { start } of model.transcript.items) {
      if (random.below(3) === 0) edit(() => sections.addSectionAtTime(start.editTime, {}))
    }
    const wordsOfScenes = () =>
      show()
        .split(' # ')
        .map(scene => scene.match(/w\d+/g)?.join(' '))
        .filter(words => words)
    const before = wordsOfScenes()
    const paragraphTimes = sections.getParagraphTimes()
    const [items, sectionMoves, paragraphMoves] = new PauseProcessor(project.editRate).processPauses(
      model.transcript.items,
      0,
      model.duration,
      false,
      sections.getSectionTimes(),
      paragraphTimes,
    )
    const newTimes = paragraphMoves!.map(move => move.newParagraphStartTime).filter(time => time !== null)
    edit(() => model.replaceTranscript(new Transcript(items), sectionMoves, paragraphTimes, newTimes))
    expect(wordsOfScenes()).toEqual(before)
    expect(sections.getSectionTimes()[0]).toBe(0)
  }
})

test('both halves of a split scene know which sentences were spoken, and which still wait', () => {
  const { sections, edit } = openTestProject('Hi. 1 New 1 . 0.1 Bye 1 . 0.1')
  // The MD5 of "Hi." and "Bye."
  const sentenceHashes = ['7b00b6d52a564b31999eb3de9ce0980b', 'old', '39901654a7b8cda86a0b9f0180cb51fd']
  edit(() => sections.modifySectionAtTime(0, { ttsData: { config: 'Ada', sentenceHashes } }))
  edit(() => sections.splitSectionAndUpdateHash(units(1)))
  expect(sections.sections.map(section => evaluateSectionTtsRegeneration(section).unwrapOr(null))).toEqual([
    { requiresRegeneration: false, sentenceIndicesToRegenerate: [] },
    { requiresRegeneration: true, sentenceIndicesToRegenerate: [0] },
  ])
})

test('titles', () => {
  const { sections, edit } = openTestProject('a 1 b 1')
  edit(() => sections.addSectionAtTime(units(1)))
  expect(sections.getSectionTitle(units(1), 'de')).toBe('Szene 2')
  sections.addSectionTitleAtTime(units(1), 'Outro')
  expect(sections.getSectionTitle(units(1), 'de')).toBe('Outro')
  sections.removeSectionTitleAtTime(units(1))
  expect(sections.getCustomSectionTitle(units(1)).isErr()).toBe(true)
})

test('the text of a scene is its words alone', () => {
  const { sections } = openTestProject('Hello 1 _ 1 um 1 world 1 %EDIT_PLACEHOLDER 1')
  expect(sections.getSectionTextAtTime(0)).toBe('Hello world')
})

test.each([
  ['a b', true],
  ['a', false],
  ['b', false],
])('deleting "%s" of the generated speech "a b"', (texts, expected) => {
  const { model, sections, edit, find } = openTestProject('a 1 b 1')
  edit(() => sections.modifySectionAtTime(0, { ttsData: { config: 'Ada', sentenceHashes: [] } }))
  const items = texts.split(' ').map(find)
  expect(sections.shouldDeleteTtsSection(items, model.transcript.items)).toBe(expected)
})
