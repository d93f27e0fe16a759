import { fileExtensions } from '../../../foundation/constants'
import { getChildFiles, lastModified } from '../../../foundation/system/files'

export interface Backup {
  file: string
  /** Milliseconds since 1970. */
  time: number
}

/** Null without any. Fails when the folder can't be read. */
export async function findNewestBackup(folder: string): Promise<Backup | null> {
  const files = await getChildFiles(folder, fileExtensions.verbolo)
  if (files.isErr()) throw files.error
  return getNewest(
    await Promise.all(files.value.map(async file => ({ file, time: await lastModified(file) }))),
  )
}

export function getNewest(backups: readonly Backup[]): Backup | null {
  // A file that is gone by now has the time 0.
  return backups.reduce<Backup | null>(
    (newest, backup) => (backup.time > (newest?.time ?? 0) ? backup : newest),
    null,
  )
}
