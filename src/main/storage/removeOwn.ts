import { lstat, rm } from 'node:fs/promises'

/**
 * Removes a file or folder if it is this user's. Everybody may write to the temporary folder: in a folder of theirs,
 * others could lead the removal to this user's files by a link.
 */
export async function removeOwn(path: string): Promise<void> {
  const { uid } = await lstat(path)
  if (!process.getuid || uid === process.getuid()) await rm(path, { recursive: true, force: true })
}
