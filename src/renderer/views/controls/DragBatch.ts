import type { VerboloProject } from '../../model/project/VerboloProject'

/**
 * Makes one undo step of all that a drag changes. It opens with the first change, so a mere click leaves the project
 * saved. Close it in the `end` of a `Drag`; changes that come later are dropped.
 */
export class DragBatch {
  private readonly project: VerboloProject
  private hasEnded = false
  private isShared: boolean
  private lastModified: number

  constructor(project: VerboloProject) {
    this.project = project
    this.isShared = project.audioModel.batchUpdateInProgress
    this.lastModified = project.lastModified
  }

  /** Keys work during a drag. After an edit by someone else, times that the drag remembers may name other sound. */
  get isOutdated(): boolean {
    return this.isClosed || this.isShared || this.project.lastModified !== this.lastModified
  }

  private get isClosed(): boolean {
    return this.hasEnded || this.project.isDisposed
  }

  /** Adds to the earlier steps. Without `updateRenderingData` words and waveform stay as they are. */
  update(change: () => void, updateRenderingData = true): void {
    if (this.isClosed) return
    this.isShared = this.isOutdated
    this.project.startUpdate(this)
    this.project.update(change, true, updateRenderingData)
    this.lastModified = this.project.lastModified
  }

  /**
   * Takes the place of the earlier steps: the change finds the engine's project as it was at the press. One that does
   * nothing leaves no undo step. Refused once the drag is outdated, since the other edit would be taken back too.
   */
  replace(change: () => void, updateRenderingData = true): boolean {
    if (this.isOutdated) return false
    this.update(() => {
      this.project.audioModel.revertUpdate()
      change()
    }, updateRenderingData)
    return true
  }

  /** Whether that added an undo step. */
  close(updateRenderingData = true): boolean {
    const isOpen = !this.isClosed && this.project.audioModel.openStep.isHeldBy(this)
    this.hasEnded = true
    return isOpen && this.project.endUpdate(updateRenderingData, this)
  }
}
