import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { Ffmpeg } from '../../../engine/node/Ffmpeg'
import { openSpeechProject } from '../project/testing/openSpeechProject'
import { Transcript } from './Transcript'
import { TranscriptItem } from './TranscriptItem'
import type { TranscriptModel } from './TranscriptModel'
import { editRate, units } from './testing/speech'
import { mergeWords, splitOffPunctuation, type VendorWord } from './text/recognizedWords'
import { TranscriptNaturalLanguageProcessor } from './text/TranscriptNaturalLanguageProcessor'

/** What a recognizer hears in 14 seconds: holes between the words, one word torn in two, marks on the words. */
const heard = recognize(`
  0.4 Hello, 0.9   1.0 um, 1.3   2.1 welcome 2.6   2.6 back 2.62   2.62 back 3.0   3.1 everyone. 3.7
  6.0 Today 6.4   6.5 we 6.6   6.7 bake 7.1   7.2 bread. 7.8   9.0 It’s 9.2   9.3 easy, 9.8   9.9 isn’t 10.2
  10.3 it? 10.6   12.0 Let’s 12.4   12.4 start. 13.0`)

test('a recording becomes a document that is edited, undone and shown as captions', () => {
  const { project, find, show, hear } = openSpeechProject('%NOT_TRANSCRIBED 14', 0.5)
  const { transcriptEdits, transcriptModel, wordEdits } = project
  const { sectionsModel } = transcriptModel
  expect(show()).toBe('[...]')

  // The words arrive.
  project.update(() => {
    const words = splitOffPunctuation(mergeWords(heard), 'en-US')
    const items = TranscriptItem.mapSpeechRecognizerProcessedItems(words, editRate, false)
    transcriptEdits.processPausesWithSectionTracking(new Transcript(items), 0, 14, false)
    transcriptModel.setSectionTranscriptionMetadataInRange(0, project.durationEditTime, true, false)
  })
  const document =
    'Hello , um , welcome back everyone … Today we bake bread . It’s easy , isn’t it … Let’s start .'
  expect(show()).toBe(document)
  const sound = hear()

  // A word is replaced and keeps its sound.
  wordEdits.replaceWordText(find('bake'), 'knead')
  expect(show()).toContain('Today we knead bread')
  expect(hear()).toEqual(sound)

  // A scene begins at "It’s".
  project.update(() => sectionsModel.splitSectionAndUpdateHash(find('It’s').start.editTime))
  expect(show()).toContain('bread . # It’s easy')
  expect(sectionsModel.getSectionTitle(find('It’s').start.editTime, 'en')).toBe('Scene 2')

  // A phrase is found, whatever its case and apostrophe.
  const [match, ...others] = project.transcript.findMatchingItemGroups("easy, ISN'T")
  expect(match.map(({ item }) => item.text)).toEqual(['easy', ',', 'isn’t'])
  expect(others).toEqual([])

  // The long pause before "Today" is shortened to half a second, and what follows moves up.
  const pauseStart = find('everyone').end.editTime
  project.suggestedEdits.shortenAllPauses(2, 0.5)
  expect(find('Today').start.editTime).toBe(pauseStart + units(0.5))

  expect(readCaptions(transcriptModel)).toEqual([
    '00:00.000 --> 00:03.050 Hello, um, welcome back',
    '00:03.050 --> 00:07.200 everyone…Today we knead bread.',
    '00:07.200 --> 00:12.200 It’s easy, isn’t it…Let’s start.',
  ])

  for (const _step of ['pause', 'scene', 'word']) project.undo()
  expect(show()).toBe(document)
  expect(hear()).toEqual(sound)
  project.undo()
  expect(show()).toBe('[...]')
  expect(project.canUndo).toBe(false)
})

function recognize(words: string): VendorWord[] {
  const pieces = words.trim().split(/\s+/)
  return Array.from({ length: pieces.length / 3 }, (_, i) => {
    const [start, text, end] = pieces.slice(3 * i)
    return { word: text.toLowerCase(), punctuated_word: text, start: Number(start), end: Number(end) }
  })
}

/** The captions as a player reads them from the SRT file. */
function readCaptions(model: TranscriptModel): string[] {
  const folder = mkdtempSync(join(tmpdir(), 'captions-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const captions = new TranscriptNaturalLanguageProcessor(model.transcript.items, model)
  writeFileSync(join(folder, 'talk.srt'), captions.generateSRT())
  new Ffmpeg().runNow(['-i', join(folder, 'talk.srt'), join(folder, 'talk.vtt')])
  const [, ...cues] = readFileSync(join(folder, 'talk.vtt'), 'utf8').trim().split('\n\n')
  return cues.map(cue => cue.replace('\n', ' '))
}
