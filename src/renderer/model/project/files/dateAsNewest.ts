import { fileExtensions, fileNames, secondInMilliseconds } from '../../../foundation/constants'
import { dirname, getChildFiles, join, lastModified } from '../../../foundation/files'
import { getNodeShimForCurrentThread } from '../../../foundation/nodeShim'
import { Settings } from '../../../foundation/settings/Settings'
import type { VerboloProject } from '../VerboloProject'

/**
 * Of a project and its backups, the newest is opened. After the clock was set back, what was just written would look
 * older than the rest, and its work would be passed over.
 */
export async function dateAsNewest(file: string, project: VerboloProject): Promise<void> {
  const folder = project.getProjectBaseDirectory()
  const backups = await getChildFiles(
    folder ? join(folder, fileNames.autoSave) : dirname(file),
    fileExtensions.verbolo,
  ).unwrapOr([])
  const others = [...backups, ...(project.fileOnDisk ? [project.fileOnDisk] : [])].filter(
    path => path !== file,
  )
  const times = await Promise.all(others.map(lastModified))
  // Backups of unsaved projects count only when they are from after the last start.
  const newest = Math.max(Settings.previousLaunchTimestamp, ...times)
  await dateAfter(newest, file)
}

/** Memory cards and sticks count time in steps of two seconds. */
const coarsestStep = 2000

/** `earlier` in milliseconds since 1970. */
export async function dateAfter(earlier: number, file: string): Promise<void> {
  if ((await lastModified(file)) > earlier) return
  const time = (earlier + coarsestStep) / secondInMilliseconds
  await getNodeShimForCurrentThread().fs.promises.utimes(file, time, time)
}
