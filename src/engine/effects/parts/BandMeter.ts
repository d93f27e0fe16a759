import type { Step, StepFormat } from '../SoundBlock'
import { Filter, type FilterShape } from './Filter'
import { isSame, meanSquare } from './levels'

/**
 * Measures each step behind filters. Both channels count with their power: in a mix, a voice on one side would seem
 * quieter than it is, and one that the sides hold the wrong way round would be missing.
 */
export class BandMeter {
  /** The louder channel of the last step, as the filters left it. */
  samples: Float32Array
  private readonly stereo: Step
  private readonly mono: Step
  private readonly filters: Filter[]
  private isMono = true

  constructor(format: StepFormat, ...shapes: FilterShape[]) {
    this.stereo = [new Float32Array(format.stepLength), new Float32Array(format.stepLength)]
    this.mono = [this.stereo[0]]
    this.samples = this.stereo[0]
    this.filters = shapes.map(shape => new Filter({ ...format, channelCount: 2 }, shape))
  }

  /** Gives the mean square. */
  measure([left, right]: Step): number {
    const [first, second] = this.stereo
    const wasMono = this.isMono
    // Most speech is, which saves half of the work.
    this.isMono = !right || isSame(left, right)
    first.set(left)
    if (!this.isMono) {
      second.set(right)
      if (wasMono) for (const filter of this.filters) filter.splitChannels()
    }
    for (const filter of this.filters) filter.process(this.isMono ? this.mono : this.stereo)
    const power = meanSquare(first)
    const other = this.isMono ? power : meanSquare(second)
    this.samples = other > power ? second : first
    return (power + other) / 2
  }
}
