export type ReportFailure = (message: string, isDiskFull: boolean) => void

const FULL_DISK = /ENOSPC|EDQUOT|No space left on device|Disk quota exceeded/

/** Programs tell it only in their text. */
export const saysDiskIsFull = (message: string) => FULL_DISK.test(message)

/** What a user is told about a failure. */
export function reasonOf(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error)
  if (saysDiskIsFull(message)) return 'There is not enough space left on the disk.'
  return /EROFS|Read-only file system/.test(message) ? 'The disk is read-only.' : message
}
