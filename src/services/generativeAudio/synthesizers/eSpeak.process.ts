// eSpeak NG is under the GPL. Like ffmpeg it runs as a program of its own.
// @ts-expect-error The package has no types.
import loadESpeak from '@echogarden/espeak-ng-emscripten'
import { answerQuestions } from '../../../engine/node/programs/Helpers'
import type { Passage, Speech } from './Synthesizer'

interface SpeechEvent {
  type: string
  /** In code points, from 1. */
  text_position: number
  /** In milliseconds. */
  audio_position: number
}

interface ESpeak {
  /** Gives 0 for a voice that it has. */
  set_voice(voice: string): number
  set_rate(wordsPerMinute: number): void
  set_pitch(from0To99: number): void
  get_samplerate(): number
  synthesize(text: string, take: (samples: Int16Array | undefined, events: SpeechEvent[]) => void): void
}

const WORDS_PER_MINUTE = 165
const SECONDS_BEFORE = 0.1
const SECONDS_AFTER = 0.25

const loading: Promise<{ eSpeakNGWorker: new () => ESpeak }> = loadESpeak()
let eSpeak: ESpeak | undefined

answerQuestions(async ({ words, voice, speed, pitch }: Passage): Promise<Speech | undefined> => {
  eSpeak ??= new (await loading).eSpeakNGWorker()
  if (eSpeak.set_voice(voice) !== 0) throw new Error(`eSpeak NG has no voice ${voice}.`)
  eSpeak.set_rate(Math.round(WORDS_PER_MINUTE * speed))
  eSpeak.set_pitch(Math.round(50 + (pitch - 1) * 98))

  const texts = words.map(withoutMarkup)
  const blocks: Int16Array[] = []
  const events: SpeechEvent[] = []
  eSpeak.synthesize(texts.join(' '), (block, newEvents) => {
    if (block) blocks.push(block.slice())
    events.push(...newEvents)
  })

  const sampleRate = eSpeak.get_samplerate()
  const before = SECONDS_BEFORE / speed
  const spoken = new Int16Array(
    new Uint8Array(Buffer.concat(blocks.map(({ buffer }) => new Uint8Array(buffer)))).buffer,
  )
  const length = spoken.findLastIndex(sample => sample !== 0) + 1
  if (length === 0) return undefined
  const end = before + length / sampleRate
  const samples = new Int16Array(Math.round((end + SECONDS_AFTER / speed) * sampleRate))
  samples.set(spoken.subarray(0, length), Math.round(before * sampleRate))
  return { samples, sampleRate, wordStarts: findStarts(texts, events, before), end }
})

/** It would obey tags, entities, phonemes in double brackets, and commands after a control character. */
const withoutMarkup = (word: string) =>
  word
    .normalize()
    .replace(/[<>[\]\p{Cc}]/gu, ' ')
    .replaceAll('&', '&amp;')

/** A number has several events, and a word that is run together with the one before has none. */
function findStarts(texts: readonly string[], events: readonly SpeechEvent[], offset: number) {
  const wordAt = texts.flatMap((text, index) => [...`${text} `].map(() => index))
  const starts: (number | undefined)[] = texts.map(() => undefined)
  for (const { type, text_position, audio_position } of events) {
    const index = wordAt[text_position - 1]
    if (type === 'word' && index !== undefined) starts[index] ??= offset + audio_position / 1000
  }
  return starts
}
