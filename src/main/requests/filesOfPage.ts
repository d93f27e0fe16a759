import { dirname } from 'node:path'
import { getNodeShimForCurrentThread } from '../../renderer/foundation/system/nodeShim'
import type { RemoteFileOperation } from '../../renderer/page/bridge/bridgeProtocol'
import { askDrive, whenDriveAnswers } from '../../shell/system/askDrive'

/** A sleeping disk has to wake up. */
export const longestSilence = 30_000

const questions: readonly RemoteFileOperation[] = [
  'access',
  // As quick, and asked again and again of the application's own folder.
  'mkdir',
  'readdir',
  'readdirWithFileTypes',
  'realpath',
  'stat',
]

/** What copies, reads or writes may take long: it is only kept from a drive that is silent already. */
export async function runFileOperation(operation: RemoteFileOperation, args: unknown[]): Promise<unknown> {
  const run = getNodeShimForCurrentThread().fs.promises[operation] as (...args: unknown[]) => Promise<unknown>
  const [path, other] = args as [string, unknown]
  // It tells of a link itself, which lies here also when the drive behind it is silent.
  if (operation === 'lstat') return askDrive(dirname(path), () => run(...args), longestSilence)
  if (questions.includes(operation)) return askDrive(path, () => run(...args), longestSilence)
  await whenDriveAnswers(path, longestSilence)
  // Where a copy, a link or another name goes.
  if (['copyFile', 'link', 'rename'].includes(operation))
    await whenDriveAnswers(other as string, longestSilence)
  return run(...args)
}
