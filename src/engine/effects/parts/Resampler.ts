/** Samples of the slower side that the filter reaches in each direction. */
export const RESAMPLER_REACH = 24
const PASSED_SHARE = 0.94

/** Turns steps of one length into steps of another that last as long. */
export class Resampler {
  private readonly tapCount: number
  private readonly history: Float32Array
  private readonly firstTaps: Int32Array
  /** For each sample of the output, its own weights. */
  private readonly weights: Float32Array

  /** `delay`: in samples of the input, whole or not, and no less than the reach. A shorter reach is quicker. */
  constructor(inputLength: number, outputLength: number, delay: number, reachEachWay = RESAMPLER_REACH) {
    const stride = inputLength / outputLength
    const reach = reachEachWay * Math.max(1, stride)
    const cutoff = PASSED_SHARE * Math.min(1, 1 / stride)
    const kept = Math.ceil(delay + reach) + 1
    this.tapCount = Math.floor(2 * reach)
    this.history = new Float32Array(kept + inputLength)
    this.firstTaps = new Int32Array(outputLength)
    this.weights = new Float32Array(outputLength * this.tapCount)
    for (let index = 0; index < outputLength; index++) {
      const middle = kept + index * stride - delay
      this.firstTaps[index] = Math.floor(middle - reach) + 1
      for (let tap = 0; tap < this.tapCount; tap++) {
        const distance = this.firstTaps[index] + tap - middle
        this.weights[index * this.tapCount + tap] = cutoff * sinc(cutoff * distance) * taper(distance / reach)
      }
    }
  }

  process(input: Float32Array, output: Float32Array): void {
    const { history, firstTaps, weights, tapCount } = this
    history.copyWithin(0, input.length).set(input, history.length - input.length)
    for (let index = 0; index < output.length; index++) {
      const first = firstTaps[index]
      const row = index * tapCount
      let sum = 0
      for (let tap = 0; tap < tapCount; tap++) sum += history[first + tap] * weights[row + tap]
      output[index] = sum
    }
  }
}

export const sinc = (place: number) => (place === 0 ? 1 : Math.sin(Math.PI * place) / (Math.PI * place))

/** Blackman's window, from -1 to 1. */
const taper = (place: number) => 0.42 + 0.5 * Math.cos(Math.PI * place) + 0.08 * Math.cos(2 * Math.PI * place)
