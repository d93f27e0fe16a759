import type { Step, StepFormat } from '../SoundBlock'

export type FilterType = 'highPass' | 'lowPass' | 'bandPass' | 'peak' | 'lowShelf' | 'highShelf'

export interface FilterShape {
  readonly type: FilterType
  readonly frequency: number
  readonly q: number
  /** Of a peak or a shelf. At 0 they leave every sample as it is. */
  readonly decibels?: number
  /** How much of the filter is heard beside the sound as it came; all, unless it says otherwise. */
  readonly share?: number
}

export const FLAT_Q = Math.SQRT1_2
const COEFFICIENTS = 9
/** Numbers that go on shrinking end in a range where the processor is a hundred times slower. */
const DIED_AWAY = 1e-12

/**
 * A filter of second order that glides to a new shape within one step. It is a state-variable filter: unlike a plain
 * biquad, it stays stable and quiet however fast its shape changes.
 */
export class Filter {
  private readonly sampleRate: number
  private readonly current = new Float64Array(COEFFICIENTS)
  private readonly target = new Float64Array(COEFFICIENTS)
  private readonly states: Float64Array[]
  private hasRun = false

  constructor({ sampleRate, channelCount }: StepFormat, shape?: FilterShape) {
    this.sampleRate = sampleRate
    this.states = Array.from({ length: channelCount }, () => new Float64Array(2))
    if (shape) this.set(shape)
  }

  set(shape: FilterShape): void {
    this.target.set(coefficientsOf(shape, this.sampleRate))
    if (!this.hasRun) this.current.set(this.target)
  }

  /** Lets the second channel go on from where the first one is. */
  splitChannels(): void {
    this.states[1].set(this.states[0])
  }

  process(step: Step): void {
    const { current, target, states } = this
    this.hasRun = true
    let isGliding = false
    for (let index = 0; index < COEFFICIENTS; index++) isGliding ||= current[index] !== target[index]
    for (let channel = 0; channel < step.length; channel++) {
      const state = states[channel]
      if (isGliding) glide(step[channel], state, current, target)
      else run(step[channel], state, current)
      if (Math.abs(state[0]) + Math.abs(state[1]) < DIED_AWAY) state.fill(0)
    }
    if (isGliding) current.set(target)
  }
}

/** Three rows, for the output and the two next states, each a weighted sum of the input and the two states. */
function coefficientsOf({ type, frequency, q, decibels = 0, share = 1 }: FilterShape, sampleRate: number) {
  const root = 10 ** (decibels / 40)
  const shift = type === 'lowShelf' ? root ** -0.5 : type === 'highShelf' ? root ** 0.5 : 1
  const warped = shift * Math.tan(Math.PI * Math.min(0.49, frequency / sampleRate))
  const damping = type === 'peak' ? 1 / (q * root) : 1 / q
  const [dry, band, low] = sharesOf(type, root, damping)
  const scale = 1 / (1 + warped * (warped + damping))
  const once = warped * scale
  const twice = warped * once
  return [
    1 + share * (dry - 1 + band * once + low * twice),
    share * (band * scale + low * once),
    share * (low * (1 - twice) - band * once),
    ...[2 * once, 2 * scale - 1, -2 * once],
    ...[2 * twice, 2 * once, 1 - 2 * twice],
  ]
}

/** Every type is a mix of the input, a band pass and a low pass. */
function sharesOf(type: FilterType, root: number, damping: number): [dry: number, band: number, low: number] {
  switch (type) {
    case 'highPass':
      return [1, -damping, -1]
    case 'lowPass':
      return [0, 0, 1]
    case 'bandPass':
      return [0, damping, 0]
    case 'peak':
      return [1, damping * (root * root - 1), 0]
    case 'lowShelf':
      return [1, damping * (root - 1), root * root - 1]
    case 'highShelf':
      return [root * root, damping * (1 - root) * root, 1 - root * root]
  }
}

// The loops run over every sample, dozens of times in a full chain: they touch only local variables.

function run(samples: Float32Array, state: Float64Array, weights: Float64Array): void {
  const outputOfInput = weights[0]
  const outputOfBand = weights[1]
  const outputOfLow = weights[2]
  const bandOfInput = weights[3]
  const bandOfBand = weights[4]
  const bandOfLow = weights[5]
  const lowOfInput = weights[6]
  const lowOfBand = weights[7]
  const lowOfLow = weights[8]
  let band = state[0]
  let low = state[1]
  for (let index = 0; index < samples.length; index++) {
    const input = samples[index]
    samples[index] = outputOfInput * input + outputOfBand * band + outputOfLow * low
    const nextBand = bandOfInput * input + bandOfBand * band + bandOfLow * low
    low = lowOfInput * input + lowOfBand * band + lowOfLow * low
    band = nextBand
  }
  state[0] = band
  state[1] = low
}

function glide(samples: Float32Array, state: Float64Array, from: Float64Array, to: Float64Array): void {
  let band = state[0]
  let low = state[1]
  for (let index = 0; index < samples.length; index++) {
    const input = samples[index]
    const come = (index + 1) / samples.length
    const rest = 1 - come
    samples[index] = rest * sumOf(from, 0, input, band, low) + come * sumOf(to, 0, input, band, low)
    const nextBand = rest * sumOf(from, 3, input, band, low) + come * sumOf(to, 3, input, band, low)
    low = rest * sumOf(from, 6, input, band, low) + come * sumOf(to, 6, input, band, low)
    band = nextBand
  }
  state[0] = band
  state[1] = low
}

const sumOf = (weights: Float64Array, row: number, input: number, band: number, low: number) =>
  weights[row] * input + weights[row + 1] * band + weights[row + 2] * low
