import type { Project } from '../../../../engine/Fenra'

/** What is kept beside each undo step has to come and go with it, whoever closes the step. */
interface StepCompanion {
  /** A step was added. */
  endUpdate(): void
  /** The last step has become part of the one before. */
  popLastUndo(): void
}

/**
 * The undo step that is being made: whatever is edited while it is open can only be undone together. It is open for as
 * long as somebody holds it: a gesture, a recording, or a change that hasn't returned. Where no holder is named, it is
 * the user's gesture, of which there is one at a time.
 */
export class OpenStep {
  companion: StepCompanion | null = null
  private readonly csProject: Project
  private readonly holders = new Set<object>()

  constructor(csProject: Project) {
    this.csProject = csProject
  }

  get isOpen(): boolean {
    return this.holders.size > 0
  }

  isHeldBy(holder: object): boolean {
    return this.holders.has(holder)
  }

  /** Whether letting go closes it. */
  isHeldOnlyBy(holder: object = this): boolean {
    return this.holders.size === 1 && this.holders.has(holder)
  }

  /** Opens it, or joins those who hold it already. */
  hold(holder: object = this): void {
    if (!this.isOpen) this.csProject.beginAutoCommandCombining()
    this.holders.add(holder)
  }

  /** Whether that closed it, and added an undo step. */
  release(holder: object = this): boolean {
    if (this.isHeldOnlyBy(holder)) return this.close()
    this.holders.delete(holder)
    return false
  }

  /**
   * Whoever holds it. Answers whether that added an undo step: one without edits doesn't, and the count of steps stays
   * the same at its limit.
   */
  close(): boolean {
    if (!this.isOpen) return false
    this.holders.clear()
    const addsStep = this.csProject.endAutoCommandCombining()
    if (addsStep) this.companion?.endUpdate()
    return addsStep
  }
}
