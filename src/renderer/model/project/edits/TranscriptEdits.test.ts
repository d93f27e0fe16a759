import { expect, test } from 'vitest'
import { findSentenceMarks } from '../../transcript/pauses/sentenceMarks'
import { speech, units, word } from '../../transcript/testing/speech'
import { openSpeechProject } from '../testing/openSpeechProject'

test('new words take the place of a range, and pauses what they leave free', () => {
  const { project, show, hear } = openSpeechProject('a 1 b 1 c 1 d 1')
  project.transcriptEdits.replaceTranscriptPartial([word('new', 2, 2.5)], 1.5, 3, true)
  expect(show()).toBe('a b … new … d')
  expect(hear()).toEqual([0, 1, 1.5, 2, 2.5, 3])
  project.transcriptEdits.replaceTranscriptPartial([], 0, 4, true)
  project.undo()
  expect(show()).toBe('a b c d')
})

test('cleaning pauses keeps scenes and paragraphs on their words, within the step before', () => {
  const { project, show, find } = openSpeechProject('so 1 _ 0.2 _ 0.2 we 1 . 0.3 _ 0.3 now 1 go 1')
  const { sectionsModel } = project.transcriptModel
  project.update(() => {
    sectionsModel.addSectionAtTime(units(1), { sectionTitle: 'Second' })
    sectionsModel.addParagraphAtTime(units(3))
  })
  expect(show()).toBe('so # … … we . … / now go')
  const lastWord = find('go')
  project.transcriptEdits.combinePausesWithSectionTracking(project.transcript, 0, project.duration)
  expect(show()).toBe('so # … we . / now go')
  expect(find('go').id).toBe(lastWord.id)
  project.transcriptEdits.processPausesWithSectionTracking(project.transcript, 0, project.duration, false)
  expect(show()).toBe('so # we . / now go')
  expect(sectionsModel.sections[1].sectionTitle).toBe('Second')
  project.undo()
  expect(show()).toBe('so … … we . … now go')
  expect(project.canUndo).toBe(false)
})

test('a mark that a long pause has taken comes back before it, whatever aligning has added', () => {
  const { project, show } = openSpeechProject(
    'so 1 ? 0.01 _ 2 um 1 we 1 , 0.01 _ 2 go 1 . 0.01 _ 0.7 now 1 . 0.01 _ 2',
  )
  const { transcriptEdits, transcriptModel } = project
  project.update(() => transcriptModel.sectionsModel.addSectionAtTime(units(1.01)))
  expect(show()).toBe('so ? # … um we , … go . … now . …')
  const marks = findSentenceMarks(project.transcript.items)
  transcriptEdits.processPausesWithSectionTracking(project.transcript, 0, project.duration, false)
  expect(show()).toBe('so # … um we … go . now …')
  transcriptModel.splitItem(units(0.5))
  project.update(() => transcriptModel.addItem(word('uh', 0.5, 1)))
  transcriptEdits.restoreSentenceMarks(marks, 0, project.duration)
  expect(show()).toBe('so uh ? # … um we … go . now . …')
})

test('new paragraph breaks keep scenes where they start', () => {
  const { project, show } = openSpeechProject('a 1 b 1 _ 6 c 1 d 1')
  const { sectionsModel } = project.transcriptModel
  project.update(() => {
    sectionsModel.addSectionAtTime(units(1), {})
    sectionsModel.addParagraphAtTime(units(9))
  })
  expect(show()).toBe('a # b … c / d')
  project.transcriptEdits.processSectionBreaks(project.transcript, 0, project.duration)
  expect(show()).toBe('a # b / … / c d')
})

test('aligned words end where the next one starts', () => {
  const { project } = openSpeechProject('a 1')
  const items = [...speech('a 1'), ...speech('b 1', 1.5), ...speech('c 1', 2)]
  const ends = project.transcriptEdits.truncateAlignedTranscriptOverlaps(items).map(({ end }) => end.userTime)
  expect(ends).toEqual([1.5, 2, 3])
})
