import { dottedExtension, fileExtensions } from '../../../foundation/constants'
import { basename, dirname, getFileNameWithoutExtension, join } from '../../../foundation/system/files'

/** Without what Windows allows in no file name. */
export function toFileName(text: string): string {
  return text.replace(/[/\\:*?"<>|\x00-\x1f]/g, '').replace(/[. ]+$/, '')
}

/** For hand-overs, and the backups of a project without a file: in words, as the user looks for them. */
export function getDatedFolderName(time: Date, second?: 'numeric'): string {
  return toFileName(
    time.toLocaleString(undefined, {
      weekday: 'long',
      year: 'numeric',
      month: 'long',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second,
    }),
  )
}

let lastBackupTime = 0

/** Two that are asked for at once get different names: the second would replace what others had saved. */
export function getNewBackupPath(folder: string): string {
  lastBackupTime = Math.max(Date.now(), lastBackupTime + 1)
  const name = toFileName(new Date(lastBackupTime).toISOString())
  return join(folder, name + dottedExtension(fileExtensions.verbolo))
}

const namedTime = /^(\d{4}-\d\d-\d\dT\d\d)(\d\d)(\d\d\.\d{3}Z)\.verbolo$/

/** When a backup was made, by its name; NaN for another file. */
export const getNamedTime = (file: string): number =>
  Date.parse(namedTime.exec(basename(file))?.slice(1).join(':') ?? '')

export const getBackupEditListPath = (backupFile: string) =>
  join(dirname(backupFile), `${getFileNameWithoutExtension(backupFile)}editList.json`)
