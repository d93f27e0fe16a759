import {
  coarsestFileTime,
  fileExtensions,
  fileNames,
  secondInMilliseconds,
} from '../../../foundation/constants'
import { Settings } from '../../../foundation/settings/Settings'
import {
  dirname,
  getChildDirectories,
  getChildFiles,
  join,
  lastModified,
} from '../../../foundation/system/files'
import { getNodeShimForCurrentThread } from '../../../foundation/system/nodeShim'
import type { VerboloProject } from '../VerboloProject'

/**
 * Of a project and its backups, the newest is opened. After the clock was set back, what was just written would look
 * older than the rest, and its work would be passed over. Never fails. `replacedTime` is that of the file in whose place
 * it came.
 */
export async function dateAsNewest(file: string, project: VerboloProject, replacedTime = 0): Promise<void> {
  try {
    const others = (await findRivals(file, project)).filter(path => path !== file)
    const times = await Promise.all(others.map(lastModified))
    // Backups of unsaved projects count only when they are from after the last start.
    const newest = Math.max(Settings.previousLaunchTimestamp, ...times)
    // Two saves of one size and time would look the same to programs that keep folders in step, and to other computers.
    if ((await lastModified(file)) <= newest) await dateAfter(Math.max(newest, replacedTime), file)
  } catch (error) {
    // Some disks don't let us. The file is whole all the same.
    console.warn('Could not date', file, error)
  }
}

async function findRivals(file: string, { fileOnDisk }: VerboloProject): Promise<string[]> {
  // Of all unsaved projects, too, only the newest backup is offered. Each project has a folder there.
  const folders = fileOnDisk
    ? [join(dirname(fileOnDisk), fileNames.autoSave)]
    : await getChildDirectories(dirname(dirname(file))).unwrapOr([])
  const listings = folders.map(folder => getChildFiles(folder, fileExtensions.verbolo).unwrapOr([]))
  const backups = (await Promise.all(listings)).flat()
  return fileOnDisk ? [...backups, fileOnDisk] : backups
}

/** `earlier` in milliseconds since 1970. */
export async function dateAfter(earlier: number, file: string): Promise<void> {
  if ((await lastModified(file)) > earlier) return
  // By more than one step, so that they also differ where one of them is rounded.
  const time = (earlier + 2 * coarsestFileTime) / secondInMilliseconds
  await getNodeShimForCurrentThread().fs.promises.utimes(file, time, time)
}
