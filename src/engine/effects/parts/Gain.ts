import type { Step } from '../SoundBlock'

/** A number that takes one step to get to a new value: a jump would click. The first value holds at once. */
export class Ramp {
  private from = Number.NaN
  private to = Number.NaN

  /** Call it once for each step. False when the number is 0 throughout that step. */
  moveTo(value: number): boolean {
    this.from = Number.isNaN(this.to) ? value : this.to
    this.to = value
    return this.from !== 0 || value !== 0
  }

  at(index: number, stepLength: number): number {
    return this.from + ((this.to - this.from) * (index + 1)) / stepLength
  }
}

export class Gain {
  private readonly excess = new Ramp()

  apply(step: Step, level: number): void {
    const { excess } = this
    if (!excess.moveTo(level - 1)) return
    for (const samples of step) {
      const { length } = samples
      for (let index = 0; index < length; index++) samples[index] *= 1 + excess.at(index, length)
    }
  }
}
