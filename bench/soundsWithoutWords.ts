import { SPEECH_RATE } from '../src/engine/alignment/sound/SpeechSound'
import { type Random, randomFrom } from '../src/engine/testing/random'

/** Those of "ah", in Hz. With them, a sound is taken for a voice. */
const FORMANTS = [730, 1090, 2440]
const NOTES = [110, 123, 131, 147, 165, 175, 196]

/** A melody sung without words, over chords. */
export function makeMusic(seconds: number): Buffer {
  const random = randomFrom(3)
  const samples = new Float32Array(seconds * SPEECH_RATE)
  const throat = makeThroat()
  let [phase, pitch] = [0, 0]
  const noteLength = 0.45 * SPEECH_RATE
  for (let i = 0; i < samples.length; i++) {
    const inNote = (i % noteLength) / noteLength
    if (inNote === 0) pitch = random.pick(NOTES)
    const vibrato = 1 + 0.012 * Math.sin((2 * Math.PI * 5.5 * i) / SPEECH_RATE)
    phase = (phase + (pitch * vibrato) / SPEECH_RATE) % 1
    const voice = throat(phase < 0.1 ? 1 : -0.1) * Math.min(1, 8 * inNote, 2.5 * (1 - inNote))
    const chord = [0, 2, 4].reduce(
      (sum, step) => sum + Math.sin((2 * Math.PI * NOTES[step] * i) / SPEECH_RATE),
      0,
    )
    samples[i] = voice + 0.02 * chord
  }
  return toBytes(samples)
}

/** Each is a burst of air and a hoarse rest. */
export function makeCoughs(count: number): Buffer {
  const random = randomFrom(5)
  const samples = new Float32Array(count * 1.5 * SPEECH_RATE)
  for (let cough = 0; cough < count; cough++) {
    const start = Math.round((1.5 * cough + 0.3 * random.next()) * SPEECH_RATE)
    addCough(samples, start, 0.35 + 0.2 * random.next(), random)
    if (random.next() > 0.5) addCough(samples, start + 0.4 * SPEECH_RATE, 0.25, random)
  }
  return toBytes(samples)
}

function addCough(samples: Float32Array, start: number, seconds: number, random: Random) {
  const throat = makeThroat()
  let phase = 0
  for (let i = 0; i < seconds * SPEECH_RATE; i++) {
    const time = i / SPEECH_RATE
    phase = (phase + (240 - 160 * time) / SPEECH_RATE) % 1
    const noise = random.next() - 0.5
    const isVoiced = time > 0.06
    const source = isVoiced ? 0.5 * noise + 0.7 * (phase < 0.15 ? 1 : -0.15) : 2 * noise
    samples[start + i] += throat(source) * Math.exp(-time * (3 / seconds))
  }
}

/** Lets through what a throat would. */
function makeThroat() {
  const resonances = FORMANTS.map((frequency, index) => {
    const width = Math.exp((-Math.PI * (90 + 40 * index)) / SPEECH_RATE)
    const turn = 2 * width * Math.cos((2 * Math.PI * frequency) / SPEECH_RATE)
    let [last, before] = [0, 0]
    return (input: number) => {
      const output = (1 - width) * input + turn * last - width ** 2 * before
      ;[last, before] = [output, last]
      return output
    }
  })
  return (input: number) =>
    resonances.reduce((sum, resonance, index) => sum + resonance(input) / (1 + index), 0)
}

function toBytes(samples: Float32Array): Buffer {
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  return Buffer.from(Int16Array.from(samples, sample => (12_000 * sample) / loudest).buffer)
}
