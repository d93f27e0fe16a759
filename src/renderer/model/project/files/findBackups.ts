import { fileExtensions } from '../../../foundation/constants'
import { getChildFiles, lastModified } from '../../../foundation/system/files'

export interface Backup {
  file: string
  /** Milliseconds since 1970. */
  time: number
}

/** The newest first. Fails when the folder can't be read. */
export async function findBackups(folder: string): Promise<Backup[]> {
  const files = await getChildFiles(folder, fileExtensions.verbolo)
  if (files.isErr()) throw files.error
  const backups = await Promise.all(files.value.map(async file => ({ file, time: await lastModified(file) })))
  // A file that is gone by now has the time 0.
  return backups.filter(backup => backup.time > 0).sort(newestFirst)
}

export const newestFirst = (one: Backup, other: Backup) => other.time - one.time
