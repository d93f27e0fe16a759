import { STEPS_PER_SECOND, type Step, type StepFormat } from '../SoundBlock'
import { BandMeter } from './BandMeter'
import { FLAT_Q } from './Filter'
import { decibelsOfPower, SILENT_POWER } from './levels'

const DECIBELS_FORGOTTEN_PER_SECOND = 4
const SMOOTHING = 0.3

/** How loud the vowels of the last seconds were: what is too loud for a voice depends on the voice. */
export class VoiceLevel {
  /** The mean square of the last step where vowels have theirs, clear of pops below and of hiss above. */
  power = 0
  decibels = -100
  private readonly meter: BandMeter
  private smoothed = 0

  constructor(format: StepFormat) {
    this.meter = new BandMeter(
      format,
      { type: 'highPass', frequency: 200, q: FLAT_Q },
      { type: 'highPass', frequency: 200, q: FLAT_Q },
      { type: 'lowPass', frequency: 2500, q: FLAT_Q },
      { type: 'lowPass', frequency: 2500, q: FLAT_Q },
    )
  }

  hear(step: Step): void {
    this.power = this.meter.measure(step)
    if (this.power < SILENT_POWER) return
    this.smoothed += SMOOTHING * (this.power - this.smoothed)
    const forgotten = this.decibels - DECIBELS_FORGOTTEN_PER_SECOND / STEPS_PER_SECOND
    this.decibels = Math.max(forgotten, decibelsOfPower(this.smoothed))
  }
}
