import { SPEECH_RATE } from '../src/engine/alignment/sound/SpeechSound'
import type { AlignedWord } from '../src/engine/Fenra'
import { randomFrom } from '../src/engine/testing/random'
import { bytesOfSilence, secondsOf } from '../src/engine/testing/testSpeech'
import { compareTexts, wordsOf } from './compareTexts'
import type { Recording } from './speechRecordings'

/** Recordings one after the other, as in a long talk or a conversation. */
export interface Conversation {
  readonly bytes: Buffer
  readonly parts: readonly { readonly recording: Recording; readonly start: number }[]
}

/** In an order that is always the same for a seed, by default with pauses of 0.3 to 1.5 s. */
export function joinRecordings(
  recordings: readonly Recording[],
  seconds: number,
  seed = 7,
  pause?: number,
): Conversation {
  const random = randomFrom(seed)
  const order: Recording[] = []
  const pieces: Buffer[] = []
  const parts: { recording: Recording; start: number }[] = []
  let start = 0
  while (start < seconds) {
    if (order.length === 0) order.push(...recordings)
    const [recording] = order.splice(random.below(order.length), 1)
    parts.push({ recording, start })
    const added = [recording.bytes, bytesOfSilence(pause ?? 0.3 + 1.2 * random.next())]
    pieces.push(...added)
    for (const piece of added) start += secondsOf(piece)
  }
  return { bytes: Buffer.concat(pieces), parts }
}

/** They take turns, the guest so many dB below the host. */
export function interview(host: Recording[], guest: Recording[], decibels: number): Conversation {
  const target = loudnessOf(host) * 10 ** (-decibels / 20)
  const quiet = guest.map(one => amplify(one, target / loudnessOf([one])))
  const parts: { recording: Recording; start: number }[] = []
  const pieces: Buffer[] = []
  let start = 0
  for (const recording of quiet.flatMap((one, index) => [host[index % host.length], one])) {
    parts.push({ recording, start })
    pieces.push(recording.bytes, bytesOfSilence(0.6))
    start += recording.seconds + 0.6
  }
  return { bytes: Buffer.concat(pieces), parts }
}

const SHORT_PAUSE = 0.3
const WINDOW = SPEECH_RATE / 100
/** Beside the loudest part. */
const QUIET = 0.03

/** As of somebody who never stops to think: no pause is longer than 0.3 s. */
export function shortenPauses(recording: Recording): Recording {
  const samples = samplesOf(recording)
  const windows: Int16Array[] = []
  for (let first = 0; first < samples.length; first += WINDOW)
    windows.push(samples.subarray(first, first + WINDOW))
  const levels = windows.map(levelOf)
  const loudest = Math.max(...levels)
  let quiet = 0
  const kept = windows.filter((_, index) => {
    quiet = levels[index] < QUIET * loudest ? quiet + WINDOW : 0
    return quiet <= SHORT_PAUSE * SPEECH_RATE
  })
  const bytes = Buffer.concat(kept.map(window => new Uint8Array(window.slice().buffer)))
  return { ...recording, bytes, seconds: secondsOf(bytes), timedWords: undefined }
}

const levelOf = (samples: Int16Array) =>
  Math.sqrt(samples.reduce((energy, sample) => energy + sample ** 2, 0) / samples.length)

const samplesOf = ({ bytes }: Recording) => new Int16Array(new Uint8Array(bytes).buffer)

function loudnessOf(recordings: Recording[]): number {
  let [energy, count] = [0, 0]
  for (const recording of recordings) {
    const samples = samplesOf(recording)
    for (const sample of samples) energy += sample ** 2
    count += samples.length
  }
  return Math.sqrt(energy / count)
}

function amplify(recording: Recording, factor: number): Recording {
  const samples = samplesOf(recording).map(sample => Math.max(-32768, Math.min(32767, factor * sample)))
  return { ...recording, bytes: Buffer.from(samples.buffer) }
}

export interface Outcome {
  readonly wrongPercent: number
  readonly missingWords: number
  /** Of speech in one piece that has no words at all. */
  readonly longestGap: number
  readonly damaged: readonly string[]
  /** Words that lie on the sound of another recording than their own. */
  readonly misplaced: readonly string[]
}

export function judge({ parts }: Conversation, heard: readonly AlignedWord[]): Outcome {
  const right = parts.flatMap(({ recording }, part) => {
    const words = wordsOf(recording.text)
    return words.map(text => ({ text, part, seconds: recording.seconds / words.length }))
  })
  const heardTimes = heard.flatMap(({ text, start, end }) =>
    wordsOf(text).map(word => ({ word, middle: (start + end) / 2 })),
  )
  const heardWords = heardTimes.map(({ word }) => word)
  const steps = compareTexts(
    right.map(word => word.text),
    heardWords,
  )
  const missingOf = parts.map(() => 0)
  const misplaced: string[] = []
  let [wrong, gap, longestGap] = [0, 0, 0]
  for (const step of steps) {
    if (step.isWrong) wrong++
    else {
      const { word, middle } = heardTimes[step.heard!]
      const lies = parts.findIndex(
        ({ recording, start }) => start <= middle && middle < start + recording.seconds,
      )
      if (lies !== -1 && lies !== right[step.right!].part)
        misplaced.push(`${word} at ${Math.round(middle)} s`)
    }
    const isMissing = step.right !== undefined && step.heard === undefined
    if (isMissing) {
      gap += right[step.right!].seconds
      missingOf[right[step.right!].part]++
      continue
    }
    // "1455" stands for three words.
    const isNumber = step.heard !== undefined && /\d/.test(heardWords[step.heard])
    if (!isNumber) longestGap = Math.max(longestGap, gap)
    gap = 0
  }
  longestGap = Math.max(longestGap, gap)
  return {
    wrongPercent: (100 * wrong) / right.length,
    missingWords: missingOf.reduce((sum, count) => sum + count, 0),
    longestGap,
    damaged: parts.flatMap(({ recording, start }, part) =>
      missingOf[part] > wordsOf(recording.text).length / 2
        ? [`${recording.name} at ${Math.round(start)} s`]
        : [],
    ),
    misplaced,
  }
}
