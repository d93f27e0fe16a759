import type { VerboloProject } from './VerboloProject'

/**
 * All changes are one undo step until the returned function is called. Unlike with `updateAsync`, a step that stays
 * empty, as after a failure or a cancel, doesn't leave the project edited.
 */
export function openUndoStep(project: VerboloProject): () => void {
  const { audioModel } = project
  if (audioModel.batchUpdateInProgress) return () => {}
  const stateBefore = project.lastModified
  audioModel.startUpdate()
  return () => {
    if (project.isDisposed) return
    if (project.lastModified === stateBefore) audioModel.endUpdate()
    else project.endUpdate()
  }
}
