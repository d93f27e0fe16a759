import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { Ffmpeg } from '../../../engine/node/Ffmpeg'
import { getMiddleRange } from '../../foundation/numeric'
import { PauseProcessor } from './PauseProcessor'
import { mergeWords, splitOffPunctuation, type VendorWord } from './recognizedWords'
import { Transcript } from './Transcript'
import { TranscriptItem } from './TranscriptItem'
import type { TranscriptModel } from './TranscriptModel'
import { TranscriptNaturalLanguageProcessor } from './TranscriptNaturalLanguageProcessor'
import { openTestProject } from './testing/openTestProject'
import { editRate, units } from './testing/speech'

/** What a recognizer hears in 14 seconds: holes between the words, one word torn in two, marks on the words. */
const heard = recognize(`
  0.4 Hello, 0.9   1.0 um, 1.3   2.1 welcome 2.6   2.6 back 2.62   2.62 back 3.0   3.1 everyone. 3.7
  6.0 Today 6.4   6.5 we 6.6   6.7 bake 7.1   7.2 bread. 7.8   9.0 It’s 9.2   9.3 easy, 9.8   9.9 isn’t 10.2
  10.3 it? 10.6   12.0 Let’s 12.4   12.4 start. 13.0`)

test('a recording becomes a document that is edited, undone and shown as captions', () => {
  const { project, model, sections, edit, undo, find, show, hear } = openTestProject('%NOT_TRANSCRIBED 14')
  expect(show()).toBe('[...]')

  // The words arrive.
  edit(() => {
    const words = splitOffPunctuation(mergeWords(heard), 'en-US')
    const items = TranscriptItem.mapSpeechRecognizerProcessedItems(words, editRate, false)
    const [clean] = new PauseProcessor(editRate).processPauses(items, 0, 14, false)
    model.replaceTranscript(new Transcript(clean))
    model.setSectionTranscriptionMetadataInRange(0, project.duration, true, false)
  })
  const document =
    'Hello , um , welcome back everyone … Today we bake bread . It’s easy , isn’t it … Let’s start .'
  expect(show()).toBe(document)
  const sound = hear()
  const steps = project.undoCount

  // A word is replaced and keeps its sound.
  edit(() => model.replaceWordText(find('bake'), 'knead', editRate))
  expect(show()).toContain('Today we knead bread')
  expect(hear()).toEqual(sound)

  // A scene begins at "It’s".
  edit(() => sections.splitSectionAndUpdateHash(find('It’s').start.editTime))
  expect(show()).toContain('bread . # It’s easy')
  expect(sections.getSectionTitle(find('It’s').start.editTime, 'en')).toBe('Scene 2')

  // A phrase is found, whatever its case and apostrophe.
  const [match, ...others] = model.transcript.findMatchingItemGroups("easy, ISN'T")
  expect(match.map(({ item }) => item.text)).toEqual(['easy', ',', 'isn’t'])
  expect(others).toEqual([])

  // The long pause before "Today" is shortened to half a second, and what follows moves up.
  const pause = model.transcript.findWordEndingBeforeEditTime(find('Today').start.editTime)!
  edit(() => {
    const { rangeStart, rangeEnd } = getMiddleRange(pause.start.editTime, pause.end.editTime, units(0.5))
    project.rippleDelete(rangeStart, rangeEnd - rangeStart)
  })
  expect(find('Today').start.editTime).toBe(pause.start.editTime + units(0.5))

  expect(readCaptions(model)).toEqual([
    '00:00.000 --> 00:03.050 Hello, um, welcome back',
    '00:03.050 --> 00:07.200 everyone…Today we knead bread.',
    '00:07.200 --> 00:12.200 It’s easy, isn’t it…Let’s start.',
  ])

  while (project.undoCount > steps) undo()
  expect(show()).toBe(document)
  expect(hear()).toEqual(sound)
  undo()
  expect(show()).toBe('[...]')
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
