import { coarsestFileTime, dayInMilliseconds } from '../../../foundation/constants'
import { basename, getFacts } from '../../../foundation/system/files'

/** Media from another computer may be here this long before the project file that names them. */
const longestWay = 30 * dayInMilliseconds

interface Circumstances {
  /** Somebody here has worked with it. */
  readonly isUsed?: boolean
  /** On a drive in the network a file has the same times whoever wrote it. */
  readonly isOnNetwork?: boolean
}

/**
 * For a clean-up: whether the file has come from another computer within a month. Where a folder is kept in step with
 * others, what is deleted here is soon gone there, too.
 */
export async function mayBeOfOthers(
  file: string,
  { isUsed, isOnNetwork }: Circumstances = {},
): Promise<boolean> {
  const { mtimeMs = 0, ctimeMs = 0, birthtimeMs = 0 } = (await getFacts(file)) ?? {}
  if ((birthtimeMs || ctimeMs) < Date.now() - longestWay) return false
  // What was sent keeps its time from there. That can lie before the file's first moment here, or after its last change,
  // neither of which a program can set. By a clock that is ahead, it can also lie between the two.
  const step = ctimeMs % 1000 === 0 ? coarsestFileTime : 0
  const isFromHere = birthtimeMs - step <= mtimeMs && mtimeMs <= ctimeMs + step
  // Hidden, it may still be on its way.
  const isDoubtful = !isUsed && (ctimeMs - mtimeMs > coarsestFileTime || basename(file).startsWith('.'))
  return isOnNetwork || !isFromHere || isDoubtful
}
