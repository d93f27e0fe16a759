// The shape of the spectrum, a hundred times a second. All numbers here are those that the model was trained with.
import { NoiseSubtraction } from './NoiseSubtraction'
import { PowerSpectrum } from './PowerSpectrum'
import { SPEECH_RATE } from './SpeechSound'

export const FRAMES_PER_SECOND = 100
export const SAMPLES_PER_FRAME = SPEECH_RATE / FRAMES_PER_SECOND
export const CEPSTRUM_LENGTH = 13

const WINDOW_LENGTH = 410
const TRANSFORM_SIZE = 512
const PRE_EMPHASIS = 0.97
const BANDS = 25
const LOWEST_HERTZ = 130
const HIGHEST_HERTZ = 6800
const LIFTER = 22

const hammingWindow = Float64Array.from(
  { length: WINDOW_LENGTH },
  (_, i) => 0.54 - 0.46 * Math.cos((2 * Math.PI * i) / (WINDOW_LENGTH - 1)),
)
const melFilters = createMelFilters()
const cosineTransform = Array.from({ length: CEPSTRUM_LENGTH }, (_, order) => {
  const lift = 1 + (LIFTER / 2) * Math.sin((Math.PI * order) / LIFTER)
  const scale = lift * Math.sqrt((order ? 2 : 1) / BANDS)
  return Float64Array.from(
    { length: BANDS },
    (_, band) => scale * Math.cos((Math.PI * order * (band + 0.5)) / BANDS),
  )
})

/** One for each whole frame, measured around the frame's middle. The first number of each is its loudness. */
export function computeCepstra(samples: Int16Array): Float32Array[] {
  const emphasised = emphasise(samples)
  const spectrum = new PowerSpectrum(TRANSFORM_SIZE)
  const block = new Float64Array(WINDOW_LENGTH)
  const bands = new Float64Array(BANDS)
  let noiseSubtraction: NoiseSubtraction | undefined

  return Array.from({ length: Math.floor(samples.length / SAMPLES_PER_FRAME) }, (_, frame) => {
    const first = frame * SAMPLES_PER_FRAME + (SAMPLES_PER_FRAME - WINDOW_LENGTH) / 2
    for (let i = 0; i < WINDOW_LENGTH; i++) block[i] = (emphasised[first + i] ?? 0) * hammingWindow[i]
    const power = spectrum.of(block)
    for (let band = 0; band < BANDS; band++) {
      bands[band] = weigh(power, melFilters[band].weights, melFilters[band].firstBin)
    }
    noiseSubtraction ??= new NoiseSubtraction(bands)
    noiseSubtraction.applyTo(bands)
    for (let band = 0; band < BANDS; band++) bands[band] = Math.log(bands[band] + 1e-4)
    return Float32Array.from(cosineTransform, weights => weigh(bands, weights))
  })
}

/** Also adds a trace of noise, always the same: the model has never heard digital silence. */
function emphasise(samples: Int16Array): Float32Array {
  const emphasised = new Float32Array(samples.length)
  let random = 1
  let previous = samples[0]
  for (let i = 0; i < samples.length; i++) {
    random = (Math.imul(random, 1664525) + 1013904223) | 0
    const sample = samples[i] + random / 2 ** 31
    emphasised[i] = sample - PRE_EMPHASIS * previous
    previous = sample
  }
  return emphasised
}

function weigh(values: Float64Array, weights: Float64Array, first = 0): number {
  let sum = 0
  for (let i = 0; i < weights.length; i++) sum += weights[i] * values[first + i]
  return sum
}

/** Triangles of equal area, evenly spaced as the ear hears pitch. */
function createMelFilters() {
  const hertzPerBin = SPEECH_RATE / TRANSFORM_SIZE
  const [lowest, highest] = [LOWEST_HERTZ, HIGHEST_HERTZ].map(hertz => Math.log1p(hertz / 700))
  const edge = (index: number) =>
    Math.round((700 * Math.expm1(lowest + (index * (highest - lowest)) / (BANDS + 1))) / hertzPerBin)
  return Array.from({ length: BANDS }, (_, band) => {
    const [left, middle, right] = [edge(band), edge(band + 1), edge(band + 2)]
    const height = 2 / ((right - left) * hertzPerBin)
    const weights = Float64Array.from(
      { length: right - left + 1 },
      (_, i) => height * Math.min(i / (middle - left), (right - left - i) / (right - middle)),
    )
    return { firstBin: left, weights }
  })
}
