import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { temporaryCopyPrefixes } from '../../renderer/foundation/constants'
import { removeOwn } from './removeOwn'

/** A younger one may be in use: by another profile, or by an import that has begun with this start. */
const LEFT_AFTER_MILLISECONDS = 24 * 60 * 60 * 1000

/** Removes the copies of sound that an import or a transcription has left when it was killed. Never fails. */
export async function removeLeftCopies(temporaryFolder: string): Promise<void> {
  const warn = (error: unknown) => console.warn('Unable to remove what an import has left', error)
  const names = (await readdir(temporaryFolder).catch(warn)) ?? []
  for (const name of names) {
    if (!Object.values(temporaryCopyPrefixes).some(prefix => name.startsWith(prefix))) continue
    await removeIfLeft(join(temporaryFolder, name)).catch(warn)
  }
}

async function removeIfLeft(path: string): Promise<void> {
  const { mtimeMs } = await lstat(path)
  if (Date.now() - mtimeMs > LEFT_AFTER_MILLISECONDS) await removeOwn(path)
}
