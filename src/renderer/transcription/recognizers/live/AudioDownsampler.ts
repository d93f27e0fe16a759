const firstHalf = [
  -0.037935, -8.9024e-4, 0.040173, 0.019989, 0.0047792, -0.058675, -0.056487, -0.0040653, 0.14527, 0.26927,
]
/** At 48 kHz it is flat up to 6 kHz, and lets little through from 10 kHz on. */
const lowPass = [...firstHalf, 0.33913, ...firstHalf.toReversed()]

/** Lowers the rate of a stream of blocks. What a block leaves over goes in front of the next one. */
export class AudioDownsampler {
  private readonly ratio: number
  private unusedSamples = new Float32Array(0)

  constructor(sourceSampleRate: number, targetSampleRate: number) {
    this.ratio = sourceSampleRate / targetSampleRate
  }

  downsample(block: Float32Array): Float32Array {
    const { ratio, unusedSamples } = this
    const input = new Float32Array(unusedSamples.length + block.length)
    input.set(unusedSamples)
    input.set(block, unusedSamples.length)

    const output = new Float32Array(Math.max(0, Math.floor((input.length - lowPass.length) / ratio) + 1))
    for (let index = 0; index < output.length; index++) {
      const offset = Math.round(ratio * index)
      let sum = 0
      for (let tap = 0; tap < lowPass.length; tap++) sum += input[offset + tap] * lowPass[tap]
      output[index] = sum
    }
    this.unusedSamples = input.slice(Math.round(ratio * output.length))
    return output
  }
}
