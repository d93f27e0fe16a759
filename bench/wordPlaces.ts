// Where words stand beside their sound once they are in the document. Deleting a word deletes just what lies in it.
import { globSync } from 'node:fs'
import type { Span } from '../src/engine/alignment/sound/SpeechSound'
import type { AlignedWord } from '../src/engine/Fenra'
import { bytesOfSilence, secondsOf } from '../src/engine/testing/testSpeech'
import type { TestServices } from '../src/services/testing/startTestServices'
import { type ImportWords, withImport } from './importWords'
import type { Report } from './measuring'
import { findMusicFolder, type Recording, readBytes } from './speechRecordings'

const PAUSES = [0.5, 0.7, 1, 2, 6]
/** Where Debian's `extremetuxracer-data` and `frozen-bubble-data` put theirs. */
const MUSIC_FOLDERS = '/usr/share/games/{etr/music,frozen-bubble/snd}'
const MUSIC_SECONDS = 10
const numberWords = new Set(
  (
    'one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen ' +
    'eighteen nineteen twenty thirty forty fifty sixty seventy eighty ninety hundred thousand'
  ).split(' '),
)
/** The aligner finds words to a few hundredths. */
const CLEARLY_EARLY = 0.3

type TimedRecording = Recording & Required<Pick<Recording, 'timedWords'>>

export async function measureWordPlaces(services: TestServices, recordings: Recording[], report: Report) {
  const timed = recordings.filter((one): one is TimedRecording => one.timedWords !== undefined)
  if (timed.length === 0) return report('places of words', 'not measured: no recording has word times')
  await withImport(services, async importWords => {
    await measureNumbers(importWords, timed, report)
    await measureAfterMusic(importWords, timed, report)
  })
}

/** Each recording that says a number is broken off behind it. */
async function measureNumbers(importWords: ImportWords, recordings: TimedRecording[], report: Report) {
  const numbers = recordings.flatMap(({ bytes, timedWords }) =>
    findNumbers(timedWords).map(number => ({ ...number, bytes: bytes.subarray(0, bytesUntil(number.end)) })),
  )
  const parts: Buffer[] = []
  const places: Span[] = []
  let time = 0
  for (const pause of PAUSES) {
    for (const { bytes, start, end } of numbers) {
      places.push({ start: time + start, end: time + end })
      parts.push(bytes, bytesOfSilence(pause))
      time += secondsOf(bytes) + pause
    }
  }
  if (places.length === 0) return report('numbers before pauses', 'not measured: no recording says one')
  const words = (await importWords(...parts)).filter(item => item.isTextWord)
  const edges = places.map(({ start, end }) => {
    const word = words.findLast(word => word.start.userTime < (start + end) / 2)
    return { early: start - (word?.start.userTime ?? 0), lost: end - (word?.end.userTime ?? 0) }
  })
  const most = (values: number[]) => `${Math.max(0, ...values).toFixed(2)} s`
  report(
    `${places.length} numbers before pauses lose of their end, at most`,
    most(edges.map(({ lost }) => lost)),
    '0.1 s',
  )
  report('  take of the pause, at most', most(edges.map(({ lost }) => -lost)), '0.1 s')
  report('  take of the word before, at most', most(edges.map(({ early }) => early)), '0.1 s')
}

/** Those of two words or more. A lone "one" is mostly none. */
function findNumbers(words: readonly AlignedWord[]): Span[] {
  const numbers: Span[] = []
  let first: AlignedWord | undefined
  words.forEach((word, index) => {
    if (!numberWords.has(word.text)) {
      first = undefined
      return
    }
    const goesOn = numberWords.has(words[index + 1]?.text)
    if (first && !goesOn) numbers.push({ start: first.start, end: word.end })
    first ??= word
  })
  return numbers
}

async function measureAfterMusic(importWords: ImportWords, recordings: TimedRecording[], report: Report) {
  const files = globSync(`${findMusicFolder() ?? MUSIC_FOLDERS}/*.ogg`).sort()
  // The shorter ones are sounds of a game.
  const pieces = (await Promise.all(files.map(readBytes))).filter(bytes => secondsOf(bytes) > MUSIC_SECONDS)
  const what = 'first words that stand in the music before them'
  if (pieces.length === 0)
    return report(
      what,
      'not measured: install extremetuxracer-data, or name a folder of music behind the other',
    )
  let early = 0
  for (const [index, piece] of pieces.entries()) {
    const { bytes, timedWords } = recordings[index % recordings.length]
    const intro = [piece.subarray(0, bytesUntil(MUSIC_SECONDS)), bytesOfSilence(PAUSES[0])]
    const words = await importWords(...intro, bytes)
    const start = MUSIC_SECONDS + PAUSES[0] + timedWords[0].start
    if (words.find(item => item.isTextWord)!.start.userTime < start - CLEARLY_EARLY) early++
  }
  report(what, `${early} of ${pieces.length}`, '0 %')
}

const bytesUntil = (seconds: number) => bytesOfSilence(seconds).length
