import { readFileSync } from 'node:fs'
import { CEPSTRUM_LENGTH } from '../sound/cepstra'
import { STREAMS } from '../sound/features'
import type { AcousticModelFiles } from './ModelFiles'
import { PhoneTable, STATES_PER_PHONE } from './PhoneTable'

/** Each phone has so many bell curves for each stream, and all of its senones are mixtures of these. */
export const CURVES = 128

const SMALLEST_VARIANCE = 1e-4

/** How the phones sound. The lists of curves go by phone, then stream, then curve. */
export class AcousticModel {
  readonly phones: PhoneTable
  readonly means: Float32Array
  /** For each mean, what the squared distance from it is multiplied by. */
  readonly narrowness: Float32Array
  /** For each curve, the logarithm of its height. */
  readonly heights: Float32Array
  /** By stream, then curve, then senone: negative logarithms, squeezed into a byte. */
  readonly mixtureWeights: Uint8Array
  private readonly transitions: Float32Array

  static read(files: AcousticModelFiles): AcousticModel {
    try {
      return new AcousticModel(files)
    } catch (error) {
      throw new Error(`The aligner's model can't be read. ${(error as Error).message}`)
    }
  }

  private constructor(files: AcousticModelFiles) {
    this.phones = new PhoneTable(readFileSync(files.definition))
    const { names, senoneCount } = this.phones
    const curveCount = names.length * STREAMS * CURVES
    this.means = readNumbers(files.means, 7, curveCount * CEPSTRUM_LENGTH)
    this.transitions = readNumbers(
      files.transitions,
      4,
      names.length * STATES_PER_PHONE * (STATES_PER_PHONE + 1),
    )

    const variances = readNumbers(files.variances, 7, curveCount * CEPSTRUM_LENGTH).map(variance =>
      Math.max(SMALLEST_VARIANCE, variance),
    )
    this.narrowness = variances.map(variance => 0.5 / variance)
    this.heights = new Float32Array(curveCount)
    variances.forEach((variance, index) => {
      this.heights[Math.floor(index / CEPSTRUM_LENGTH)] -= 0.5 * Math.log(2 * Math.PI * variance)
    })

    const weights = readFileSync(files.mixtureWeights)
    const headerLength = weights.length - STREAMS * CURVES * senoneCount
    // The header's last number is that of the senones.
    if (weights.readInt32LE(headerLength - 4) !== senoneCount) throw new Error('The weights are not whole.')
    this.mixtureWeights = weights.subarray(headerLength)
  }

  /** The logarithms of the chances that a state lasts another frame, and that it doesn't. */
  transitionsOf(phone: number, state: number): { stay: number; leave: number } {
    const diagonal = (phone * STATES_PER_PHONE + state) * (STATES_PER_PHONE + 1) + state
    const [stay, leave] = this.transitions.subarray(diagonal)
    return { stay: Math.log(stay / (stay + leave)), leave: Math.log(leave / (stay + leave)) }
  }
}

/** A header of text is followed by a mark of the byte order, then by the sizes, the last of which counts all. */
function readNumbers(path: string, sizeCount: number, count: number): Float32Array {
  const file = readFileSync(path)
  const start = file.indexOf('endhdr\n') + 'endhdr\n'.length + 4 * (1 + sizeCount)
  if (file.length < start + 4 * count || file.readInt32LE(start - 4) !== count) {
    throw new Error(`${path} is not whole.`)
  }
  return new Float32Array(new Uint8Array(file.subarray(start, start + 4 * count)).buffer)
}
