// Each hand-over gets folders of its own, named after its time.
import { okAsync } from 'neverthrow'
import { fileNames } from '../../../foundation/constants'
import { getPath } from '../../../foundation/messages/systemRequests'
import { getTemporaryRecordingFullPath } from '../../../foundation/settings/defaultFolders'
import { existsAndHasAccess, join } from '../../../foundation/system/files'
import { getDatedFolderName } from '../../../model/project/files/backupFiles'
import type { VerboloProject } from '../../../model/project/VerboloProject'

const createDateTimeFolderName = () => getDatedFolderName(new Date(), 'numeric')

/** The folder doesn't exist yet. */
export function getUniqueKelvistaExportPath(project: VerboloProject) {
  const folder = project.getProjectBaseDirectory()
  return (folder ? okAsync(folder) : getTemporaryRecordingFullPath()).map(findFreeFolder)
}

export const getProtocolDataExportPath = () => getPath('temp').map(findFreeFolder)

/** A cancelled hand-over removes its folder, which therefore must not be that of another one. */
async function findFreeFolder(parent: string): Promise<string> {
  const first = join(parent, fileNames.kelvistaExport.folder, createDateTimeFolderName())
  let folder = first
  for (let number = 2; await existsAndHasAccess(folder); number++) folder = `${first} (${number})`
  return folder
}
