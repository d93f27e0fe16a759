import { Fft } from '../../Fft'

/** The power at each frequency of a block of samples. `size` is a power of two. */
export class PowerSpectrum {
  private readonly fft: Fft
  private readonly real: Float64Array
  private readonly imaginary: Float64Array

  constructor(size: number) {
    this.fft = new Fft(size)
    this.real = new Float64Array(size)
    this.imaginary = new Float64Array(size)
  }

  /** A shorter block is filled up with zeros. The result is overwritten by the next call. */
  of(block: Float64Array): Float64Array {
    const { real, imaginary } = this
    real.fill(0).set(block)
    imaginary.fill(0)
    this.fft.transform(real, imaginary)
    for (let i = 0; i <= real.length / 2; i++) real[i] = real[i] * real[i] + imaginary[i] * imaginary[i]
    return real
  }
}
