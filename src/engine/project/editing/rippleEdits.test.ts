import { expect, test } from 'vitest'
import { openTestProject, setKeyframes, shown } from '../../testing/openTestProject'
import type { EngineProject } from '../EngineProject'

/** Three words of ten units each, in two scenes. */
function openTalk() {
  const opened = openTestProject('a10 b10 c10')
  setKeyframes(opened.project.sections, '0S 20T')
  setKeyframes(opened.project.paragraphs, '0p 10q 20r')
  return opened
}

function tracksOf(project: EngineProject) {
  return [shown(project.transcription), shown(project.sections), shown(project.paragraphs)]
}

test.each<[string, (project: EngineProject) => void, string, string, string]>([
  ['a whole word', p => p.rippleDelete(10, 10), '0a 10c', '0S 10T', '0p 10r'],
  ['the first word of a scene', p => p.rippleDelete(0, 10), '0b 10c', '0S 10T', '0q 10r'],
  [
    'the first half of a word that starts a scene',
    p => p.rippleDelete(20, 5),
    '0a 10b 20c',
    '0S 20T',
    '0p 10q 20r',
  ],
  ['the middle of a word', p => p.rippleDelete(12, 5), '0a 10b 15c', '0S 15T', '0p 10q 15r'],
  ['from one word into the next', p => p.rippleDelete(5, 10), '0a 5b 10c', '0S 10T', '0p 10r'],
  ['from one scene into the next', p => p.rippleDelete(15, 10), '0a 10b 15c', '0S', '0p 10q'],
  ['from a scene start into the next scene', p => p.rippleDelete(0, 25), '0c', '0T', '0r'],
  ['up to the end', p => p.rippleDelete(15, 99), '0a 10b', '0S', '0p 10q'],
  ['everything', p => p.rippleDelete(0, 30), '', '', ''],
  ['nothing', p => p.rippleDelete(30, 5), '0a 10b 20c', '0S 20T', '0p 10q 20r'],
])('deletes %s', (_, edit, words, scenes, paragraphs) => {
  const { project } = openTalk()
  edit(project)
  expect(tracksOf(project)).toEqual([words, scenes, paragraphs])
})

test('deletes several ranges as one step, all in times before it', () => {
  const { project } = openTalk()
  const steps = project.undoCount
  project.rippleDeleteMultiple([
    { start: 20, duration: 5 },
    { start: 0, duration: 10 },
    { start: 8, duration: 4 },
  ])
  expect(tracksOf(project)).toEqual(['0b 8c', '0S 8T', '0q 8r'])
  expect(project.undoCount).toBe(steps + 1)
})

test('words that are deleted on both sides of a scene start leave the scene there', () => {
  const { project } = openTestProject('a10 b10 c10 d10')
  setKeyframes(project.sections, '0S 20T')
  project.rippleDeleteMultiple([
    { start: 10, duration: 10 },
    { start: 20, duration: 10 },
  ])
  expect([shown(project.transcription), shown(project.sections)]).toEqual(['0a 10d', '0S 10T'])
})

test.each<[string, (project: EngineProject) => void, string, string]>([
  [
    'between words, before the scene start',
    p => p.rippleInsertSilence(20, 5, true, false),
    '0a 10b 25c',
    '0S 25T',
  ],
  [
    'between words, after the scene start',
    p => p.rippleInsertSilence(20, 5, false, false),
    '0a 10b 25c',
    '0S 20T',
  ],
  [
    'inside a word, which goes on',
    p => p.rippleInsertSilence(12, 5, true, false),
    '0a 10b 17b 25c',
    '0S 25T',
  ],
  ['at the start', p => p.rippleInsertSilence(0, 5, false, false), '5a 15b 25c', '0S 25T'],
  ['at the end', p => p.rippleInsertSilence(99, 5, true, false), '0a 10b 20c', '0S 20T'],
  ['at a fraction of a unit', p => p.rippleInsertSilence(9.6, 5.4, true, false), '0a 15b 25c', '0S 25T'],
])('inserts silence %s', (_, edit, words, scenes) => {
  const { project } = openTalk()
  edit(project)
  expect([shown(project.transcription), shown(project.sections)]).toEqual([words, scenes])
})

test.each<[string, number, number, number, string, string]>([
  ['a word by something shorter', 10, 10, 4, '0a 14c', '0S 14T'],
  ['a word by something longer', 10, 10, 14, '0a 24c', '0S 24T'],
  ['the middle of a word, which goes on', 12, 4, 8, '0a 10b 20b 24c', '0S 24T'],
  ['a scene, which stays one', 20, 10, 4, '0a 10b', '0S 20T'],
  ['a word by nothing', 10, 10, 0, '0a 10c', '0S 10T'],
])('replaces %s', (_, start, duration, silence, words, scenes) => {
  const { project } = openTalk()
  project.rippleReplaceWithSilence(start, duration, silence, false)
  expect(project.duration).toBe(30 - duration + silence)
  expect([shown(project.transcription), shown(project.sections)]).toEqual([words, scenes])
})

test.each([
  ['a whole word', 10, 10],
  ['the middle of a word', 12, 5],
  ['from one word into the next', 5, 10],
  ['the start of a scene', 20, 5],
  ['the first word', 0, 10],
  ['from one scene into the next', 15, 10],
  ['the end', 15, 15],
  ['everything', 0, 30],
])('restores %s exactly', async (_, start, duration) => {
  const { project } = openTalk()
  project.setVolumeInRange(8, 14, 0.5)
  project.addVolumeKeyframeAtTime(28, { left: 1, right: 0.25 })
  project.setVolumeNormalizationInRange(3, 20, 2)
  project.rippleDeleteRangeAndCreateDeletionPoint(14, 2)
  const before = await project.toJSON('')
  project.rippleDeleteRangeAndCreateDeletionPoint(start, duration)
  expect(project.timesOfDeletionPoints()).toContain(start)
  project.restoreDeletionPointAtTime(start)
  expect(JSON.parse(await project.toJSON(''))).toEqual(JSON.parse(before))
})

test('a scene renamed after its start was cut keeps its new name', () => {
  const { project } = openTalk()
  project.rippleDeleteRangeAndCreateDeletionPoint(20, 5)
  project.sections.modifyKeyframeAtTime(20, 'New')
  project.restoreDeletionPointAtTime(20)
  expect(tracksOf(project)).toEqual(['0a 10b 20c', '0S 20New', '0p 10q 20r'])
})

test('a half-deleted word that was corrected keeps its new text', () => {
  const { project } = openTalk()
  project.rippleDeleteRangeAndCreateDeletionPoint(5, 10)
  project.transcription.modifyKeyframeAtTime(5, 'B')
  project.restoreDeletionPointAtTime(5)
  expect(shown(project.transcription)).toBe('0a 10B 20c')
})

test('a half-deleted word comes back before the next one when its other half has gone for good', () => {
  const { project } = openTalk()
  project.rippleDeleteRangeAndCreateDeletionPoint(5, 10)
  project.rippleDelete(5, 2)
  project.rippleDelete(5, 3)
  expect(tracksOf(project)).toEqual(['0a 5c', '0S 5T', '0p 5r'])
  project.restoreDeletionPointAtTime(5)
  expect(tracksOf(project)).toEqual(['0a 10b 15c', '0S 15T', '0p 10q 15r'])
})

test.each<[string, number, number, (project: EngineProject) => void, number, string]>([
  ['something was inserted before it', 15, 5, p => insertWord(p, 15), 25, '0a 10b 15x 25b 30c'],
  ['something was inserted into the word', 12, 3, p => insertWord(p, 12), 22, '0a 10b 12x 22b 30c'],
  ['the beginning has gone for good', 15, 5, p => p.rippleDelete(10, 5), 10, '0a 10b 15c'],
])('the rest of a word comes back with its text when %s', (_, start, length, edit, time, words) => {
  const { project } = openTalk()
  project.rippleDeleteRangeAndCreateDeletionPoint(start, length)
  edit(project)
  project.restoreDeletionPointAtTime(time)
  expect(shown(project.transcription)).toBe(words)
})

function insertWord(project: EngineProject, time: number): void {
  project.rippleInsertSilence(time, 10, true, false)
  project.transcription.addKeyframeAtTime(time, 'x')
}

test('deletions in a row at one time come back one by one', () => {
  const { project } = openTalk()
  project.rippleDeleteRangeAndCreateDeletionPoint(10, 10)
  project.rippleDeleteRangeAndCreateDeletionPoint(10, 10)
  project.rippleDeleteRangeAndCreateDeletionPoint(5, 5)
  expect(project.timesOfDeletionPoints()).toEqual([5])
  project.restoreDeletionPointAtTime(5)
  expect(shown(project.transcription)).toBe('0a')
  project.restoreDeletionPointAtTime(10)
  expect(shown(project.transcription)).toBe('0a 10c')
  project.restoreDeletionPointAtTime(10)
  expect(tracksOf(project)).toEqual(['0a 10b 20c', '0S 20T', '0p 10q 20r'])
})

test('a long text that was deleted word by word can still be saved and restored', async () => {
  const { project } = openTestProject('a2500')
  for (let word = 0; word < 2000; word++) project.rippleDeleteRangeAndCreateDeletionPoint(5, 1)
  expect((await project.toJSON('')).length).toBeGreaterThan(0)
  for (let word = 0; word < 2000; word++) project.restoreDeletionPointAtTime(5)
  expect([project.duration, project.timesOfDeletionPoints()]).toEqual([2500, []])
  expect(project.getAudioSamples(2000, 1)[0]).toBeCloseTo(2.001)
})

test('deletion points move with earlier edits, gather at a plain cut, and go when told', () => {
  const { project } = openTalk()
  project.rippleDeleteRangeAndCreateDeletionPoint(12, 2)
  project.rippleDeleteRangeAndCreateDeletionPoint(20, 2)
  project.rippleInsertSilence(0, 5, true, false)
  expect(project.timesOfDeletionPoints()).toEqual([17, 25])
  project.rippleDelete(15, 8)
  expect(project.timesOfDeletionPoints()).toEqual([15, 17])
  project.removeDeletionPointsInRange(0, 17)
  expect(project.timesOfDeletionPoints()).toEqual([17])
  project.rippleDelete(17, 99)
  project.removeDeletionPointsInRange(0, 17)
  expect(project.timesOfDeletionPoints()).toEqual([])
})

test('what is replaced can be kept at a point, with the points inside it, and told from other points', () => {
  const { project, library } = openTalk()
  library.add('/media/new.wav', { duration: 0.5 })
  project.rippleDeleteRangeAndCreateDeletionPoint(5, 5)
  project.keepRangeAtDeletionPoint(0, 15)
  expect(project.timesOfDeletionPoints()).toEqual([0])
  project.rippleReplace(0, 15, '/media/new.wav', false, false)
  project.rippleDeleteRangeAndCreateDeletionPoint(2, 3)
  const isNew = (sources: readonly string[]) => sources.every(source => source === '/media/new.wav')
  expect([project.timesOfDeletionPoints(), project.timesOfDeletionPoints(isNew)]).toEqual([[0, 2], [2]])
  project.removeDeletionPointsInRange(0, 10, isNew)
  project.restoreDeletionPointAtTime(0)
  project.restoreDeletionPointAtTime(5)
  expect([project.duration, project.timesOfDeletionPoints()]).toEqual([32, []])
  expect(project.findSourcesInRange(0, 20)).toEqual(['/media/a.wav', '/media/b.wav'])
})

test('a copy stays what it was, and brings its words and paragraphs', () => {
  const { project } = openTalk()
  project.copy(5, 20)
  project.rippleDelete(0, 30)
  project.rippleInsertSilence(0, 10, true, false)
  setKeyframes(project.transcription, '0x')
  project.paste(5)
  expect(tracksOf(project)).toEqual(['0x 5a 10b 20c 25x', '', '10q 20r'])
})
