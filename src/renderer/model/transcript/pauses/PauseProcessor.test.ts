import { expect, test } from 'vitest'
import type { Random } from '../../../../engine/testing/random'
import { seededRandom } from '../../../../engine/testing/seededRandom'
import { editRate, show, speech, units, word } from '../testing/speech'
import { PauseProcessor } from './PauseProcessor'

const processor = new PauseProcessor(editRate)

test.each([
  ['an empty range is one pause', [], 3, ['_ 0-3']],
  ['a short hole is shared out', [word('a', 0, 1), word('b', 1.3, 2)], 2, ['a 0-1.15', 'b 1.15-2']],
  ['a mark carries the pause behind it', speech('a 1 . 0.2 _ 0.8'), 2, ['a 0-1', '. 1-2']],
  ['a comma carries less', speech('a 1 , 0.2 _ 0.7'), 1.9, ['a 0-1', ', 1-1.9']],
  ['a pause too long for its comma', speech('a 1 , 0.25 _ 0.75'), 2, ['a 0-1', '_ 1-2']],
  ['a pause too long for its mark', speech('a 1 . 0.2 _ 1.1'), 2.3, ['a 0-1', '_ 1-2.3']],
  ['other marks win over a comma', speech('a 1 , 0.3 . 0.3'), 1.6, ['a 0-1', '. 1-1.6']],
  ['a short pause at the end goes to the last word', speech('a 1 _ 0.3'), 1.3, ['a 0-1.3']],
  ['one at the beginning to the first', [word('a', 0.3, 1)], 1, ['a 0-1']],
])('%s', (_, items, end, expected) => {
  expect(show(processor.processPauses(items, 0, end, false)[0])).toEqual(expected)
})

test.each([
  [
    'the scene that starts with a shared pause starts at its middle',
    'a 1 _ 0.4 b 1',
    1,
    ['a 0-1.2', 'b 1.2-2.4'],
    1.2,
  ],
  ['a mark takes a pause of the next scene', 'a 1 . 0.2 _ 0.8 b 1', 1.2, ['a 0-1', '. 1-2', 'b 2-3'], 2],
  [
    'a pause takes the comma of the scene before',
    'a 1 , 0.2 _ 1.1 b 1',
    1.2,
    ['a 0-1', '_ 1-2.3', 'b 2.3-3.3'],
    1,
  ],
  [
    'pauses on both sides of a scene’s start stay apart',
    'a 1 _ 0.6 _ 0.7 b 1',
    1.6,
    ['a 0-1', '_ 1-1.6', '_ 1.6-2.3', 'b 2.3-3.3'],
    1.6,
  ],
  ['a start inside a word stays', 'a 1 _ 0.4 b 1', 0.5, ['a 0-1.2', 'b 1.2-2.4'], 0.5],
  ['a scene without a word of its own goes', 'a 1 _ 0.4', 1, ['a 0-1.4'], null],
])('%s', (_, description, sceneStart, expected, newStart) => {
  const items = speech(description)
  const scenes = [0, units(sceneStart)]
  const end = items[items.length - 1].end.userTime
  const [processed, sectionTimes] = processor.processPauses(items, 0, end, false, scenes, scenes)
  expect(show(processed)).toEqual(expected)
  expect(sectionTimes).toEqual([
    { originalSectionStartTime: 0, newSectionStartTime: 0 },
    { originalSectionStartTime: scenes[1], newSectionStartTime: newStart === null ? null : units(newStart) },
  ])
})

test('of aligned words, only small holes are shared, and an overlap stays', () => {
  const items = [
    word('a', 0.1, 1),
    word('b', 1.3, 2),
    word('c', 2.6, 3.2),
    word('d', 3.1, 4),
    word('e', 4, 5),
  ]
  const expected = ['a 0.1-1.15', 'b 1.15-2', 'c 2.6-3.2', 'd 3.1-4', 'e 4-5']
  expect(show(processor.shareSmallHoles(items))).toEqual(expected)
  expect(processor.shareSmallHoles([])).toEqual([])
})

test('no pause is lost, every word stays in its scene, and nothing typed gets recorded sound', () => {
  const random = seededRandom()
  for (let round = 0; round < 300; round++) {
    const items = makeRandomItems(random)
    const end = items[items.length - 1].end.userTime + random.pick([0, 0.3, 2])
    const starts = items.map(item => item.start.editTime)
    const scenes = [0, ...starts.filter(time => time > 0 && random.below(3) === 0)]
    const [processed, sectionTimes = []] = processor.processPauses(items, 0, end, false, scenes, scenes)

    expect(processed[0].start.editTime).toBe(0)
    expect(processed.slice(1).map(item => item.start.editTime)).toEqual(
      processed.slice(0, -1).map(item => item.end.editTime),
    )
    expect(processed[processed.length - 1].end.editTime).toBe(units(end))

    const kept = sectionTimes.filter(({ newSectionStartTime }) => newSectionStartTime !== null)
    expect(new Set(kept.map(({ newSectionStartTime }) => newSectionStartTime)).size).toBe(kept.length)
    const sceneBefore = (time: number) => scenes.findLast(scene => scene <= time)
    const sceneAfter = (time: number) =>
      kept.findLast(scene => scene.newSectionStartTime! <= time)?.originalSectionStartTime
    const words = items.filter(item => item.isTextWord)
    expect(
      processed.filter(item => item.isTextWord).map(item => [item.id, sceneAfter(item.start.editTime)]),
    ).toEqual(words.map(item => [item.id, sceneBefore(item.start.editTime)]))

    const isTyped = (time: number) => items.some(item => item.scriptOnly && item.containsEditTime(time))
    const typed = processed.filter(item => item.scriptOnly)
    expect(typed.filter(({ start, end }) => !isTyped(start.editTime) || !isTyped(end.editTime - 1))).toEqual(
      [],
    )
  }
})

function makeRandomItems(random: Random) {
  let time = random.pick([0, 0, 0.2, 1])
  return Array.from({ length: 1 + random.below(12) }, () => {
    const start = time + random.pick([0, 0, 0, 0.1, 0.4, 0.8, 1.1, 3])
    time = start + random.pick([0.05, 0.2, 0.45, 0.7, 1.1, 1.5])
    const scriptOnly = random.below(4) === 0
    return word(random.pick(['a', 'b', '', '', ',', '.', '?']), start, time, { scriptOnly })
  })
}
