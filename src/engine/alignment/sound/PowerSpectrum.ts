/** The power at each frequency of a block of samples, by a fast Fourier transform. `size` is a power of two. */
export class PowerSpectrum {
  private readonly real: Float64Array
  private readonly imaginary: Float64Array
  private readonly cosines: Float64Array
  private readonly sines: Float64Array
  private readonly reversed: Uint16Array

  constructor(size: number) {
    this.real = new Float64Array(size)
    this.imaginary = new Float64Array(size)
    this.cosines = Float64Array.from({ length: size / 2 }, (_, i) => Math.cos((2 * Math.PI * i) / size))
    this.sines = Float64Array.from({ length: size / 2 }, (_, i) => -Math.sin((2 * Math.PI * i) / size))
    this.reversed = new Uint16Array(size)
    for (let i = 1; i < size; i++) this.reversed[i] = (this.reversed[i >> 1] >> 1) | ((i & 1) * (size / 2))
  }

  /** A shorter block is filled up with zeros. The result is overwritten by the next call. */
  of(block: Float64Array): Float64Array {
    const { real, imaginary, cosines, sines, reversed } = this
    const size = real.length
    real.fill(0)
    imaginary.fill(0)
    for (let i = 0; i < block.length; i++) real[reversed[i]] = block[i]
    for (let half = 1, stride = size >> 1; half < size; half *= 2, stride >>= 1) {
      for (let group = 0; group < size; group += 2 * half) {
        for (let i = 0; i < half; i++) {
          const low = group + i
          const high = low + half
          const turnedReal = real[high] * cosines[i * stride] - imaginary[high] * sines[i * stride]
          const turnedImaginary = real[high] * sines[i * stride] + imaginary[high] * cosines[i * stride]
          real[high] = real[low] - turnedReal
          imaginary[high] = imaginary[low] - turnedImaginary
          real[low] += turnedReal
          imaginary[low] += turnedImaginary
        }
      }
    }
    for (let i = 0; i <= size / 2; i++) real[i] = real[i] * real[i] + imaginary[i] * imaginary[i]
    return real
  }
}
