/** The discrete Fourier transform of a power of two of complex numbers. */
export class Fft {
  private readonly size: number
  private readonly reversed: Uint32Array
  private readonly cosines: Float64Array
  private readonly sines: Float64Array

  constructor(size: number) {
    this.size = size
    this.reversed = new Uint32Array(size)
    for (let index = 1; index < size; index++) {
      this.reversed[index] = (this.reversed[index >> 1] >> 1) | (index & 1 ? size >> 1 : 0)
    }
    this.cosines = Float64Array.from({ length: size / 2 }, (_, turn) => Math.cos((2 * Math.PI * turn) / size))
    this.sines = Float64Array.from({ length: size / 2 }, (_, turn) => -Math.sin((2 * Math.PI * turn) / size))
  }

  /** In place. With the two arrays swapped it is the way back, which leaves everything `size` times as large. */
  transform(real: Float64Array, imaginary: Float64Array): void {
    const { size, reversed, cosines, sines } = this
    for (let index = 0; index < size; index++) {
      const other = reversed[index]
      if (other <= index) continue
      const keptReal = real[index]
      const keptImaginary = imaginary[index]
      real[index] = real[other]
      imaginary[index] = imaginary[other]
      real[other] = keptReal
      imaginary[other] = keptImaginary
    }
    for (let half = 1; half < size; half *= 2) {
      const stride = (size / (2 * half)) | 0
      for (let start = 0; start < size; start += 2 * half) {
        for (let low = start, turn = 0; low < start + half; low++, turn += stride) {
          const high = low + half
          const turnedReal = real[high] * cosines[turn] - imaginary[high] * sines[turn]
          const turnedImaginary = real[high] * sines[turn] + imaginary[high] * cosines[turn]
          real[high] = real[low] - turnedReal
          imaginary[high] = imaginary[low] - turnedImaginary
          real[low] += turnedReal
          imaginary[low] += turnedImaginary
        }
      }
    }
  }
}
