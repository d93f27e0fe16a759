import { diskProblems } from '../diskProblems'

export type ReportFailure = (message: string, isDiskFull: boolean) => void

const FULL_DISK = /ENOSPC|EDQUOT|No space left on device|Disk quota exceeded/

/** Programs tell it only in their text. */
export const saysDiskIsFull = (message: string) => FULL_DISK.test(message)

/**
 * Our own errors name the code, and programs write the system's words. Of a source that was cut off, ffmpeg says
 * "Input/output error", too.
 */
const REASONS: readonly [RegExp, string][] = [
  [FULL_DISK, diskProblems.full],
  [/EROFS|Read-only file system/, diskProblems.readOnly],
  [/EFBIG|File too large/, diskProblems.fileTooLarge],
  [
    /\b(EIO|ENOTCONN|EHOSTDOWN)\b|writ.*: Input\/output error|Transport endpoint is not connected/,
    diskProblems.gone,
  ],
  [/ENOENT.* rename/, "The folder of the file is gone. It was moved, or its disk isn't connected."],
]

/** What a user is told about a failure. */
export function reasonOf(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error)
  return REASONS.find(([signs]) => signs.test(message))?.[1] ?? message
}
