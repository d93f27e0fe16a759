import { kvbMetadataKeys } from '../../model/project/metadata/MetadataModel'
import type { VerboloProject } from '../../model/project/VerboloProject'

/** Notes where a project lives and what it is linked to. Returns what brings it back there after a failed Save As. */
export function rememberPlace(project: VerboloProject): () => void {
  const { name, fileOnDisk, storageDirectory, metadataModel } = project
  const link = kvbMetadataKeys.map(key => [key, metadataModel.getMetadata(key)] as const)
  return () => {
    Object.assign(project, { name, fileOnDisk, storageDirectory })
    metadataModel.removeKVBMetadata()
    for (const [key, value] of link) metadataModel.setMetadata(key, value)
    // The newest backup may have gone to the other folder, where nobody will look: this makes another one due.
    if (project.isDirty()) project.updateTimeStamp(false)
    else project.doCallbacks(false)
  }
}
