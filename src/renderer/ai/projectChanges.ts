import type { VerboloProject } from '../model/project/VerboloProject'

/**
 * The modal keeps the person from editing while a model works, but not the command line. An answer names places in the
 * scenes as they were: the returned function throws when they are no longer so.
 */
export function watchScenes(project: VerboloProject): () => void {
  const { sectionsModel } = project.transcriptModel
  const before = sectionsModel.sections
  return () => {
    const now = sectionsModel.sections
    if (project.isDisposed || now.length !== before.length || now.some((scene, i) => scene !== before[i])) {
      throw new Error('The project was changed while the model worked')
    }
  }
}

/** One undo step, of which nothing stays when it throws half-way. */
export function updateWholly(project: VerboloProject, change: () => void): void {
  project.update(() => {
    try {
      change()
    } catch (error) {
      project.audioModel.revertUpdate()
      throw error
    }
  })
}
