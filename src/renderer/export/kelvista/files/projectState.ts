import { KelvistaModel } from '../../../model/project/engine/KelvistaModel'
import { VerboloProjectWriter } from '../../../model/project/files/VerboloProjectWriter'
import type { VerboloProject } from '../../../model/project/VerboloProject'

/**
 * For the project as it is at the call. Edits go on during a render, and the edit list must tell of the very sound that
 * comes with it.
 */
export async function withSnapshot<Value>(
  project: VerboloProject,
  work: (snapshot: KelvistaModel) => Promise<Value>,
): Promise<Value> {
  const snapshot = new KelvistaModel(await project.audioModel.csProject.clone())
  try {
    return await work(snapshot)
  } finally {
    snapshot.dispose()
  }
}

/**
 * Writes what has changed since the last save, such as the link itself, and starts no sync. Throws when it fails. In a
 * hand-over this is the last step that can, or the file would keep the link of one that failed.
 */
export async function writeProjectFile(project: VerboloProject): Promise<void> {
  if (!project.isDirty()) return
  const writer = new VerboloProjectWriter(project, 'none')
  const written = await writer.write()
  if (written.isErr()) throw written.error.innerError ?? new Error(written.error.message)
  project.updateSavedTimeStamp(written.value)
  await writer.reportVersionOfOthers()
}
