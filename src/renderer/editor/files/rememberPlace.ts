import type { VerboloProject } from '../../model/project/VerboloProject'

/** Notes where a project lives and what it is linked to. Returns what brings it back there after a failed Save As. */
export function rememberPlace(project: VerboloProject): () => void {
  const { name, fileOnDisk, storageDirectory, metadataModel } = project
  const restoreLink = metadataModel.rememberLink()
  return () => {
    Object.assign(project, { name, fileOnDisk, storageDirectory })
    restoreLink()
    // The newest backup may have gone to the other folder, where nobody will look: this makes another one due.
    if (project.isDirty()) project.updateTimeStamp(false)
    else project.doCallbacks(false)
  }
}
