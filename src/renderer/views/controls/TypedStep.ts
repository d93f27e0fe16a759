import type { VerboloProject } from '../../model/project/VerboloProject'

/** A number field writes at every key. This makes one undo step of what is typed until the field is left. */
export class TypedStep {
  private lastModified = -1

  /** `write` is told whether it makes an undo step of its own, or joins the last one. */
  change(project: VerboloProject, write: (addToUndoStack: boolean) => void): void {
    const { audioModel } = project
    const { undoCount } = audioModel
    const isFirst = this.lastModified !== project.lastModified
    write(isFirst)
    // A key that changed nothing has made no step, and the next one would join somebody else's.
    if (!isFirst || audioModel.undoCount > undoCount) this.lastModified = project.lastModified
  }

  end(): void {
    this.lastModified = -1
  }
}
