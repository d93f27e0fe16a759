import * as files from 'node:fs/promises'
import { shareWithGroup } from './shareWithGroup'

const codeOf = (error: unknown) => (error as NodeJS.ErrnoException).code ?? ''

/** A network share that was opened in the desktop's file manager opens no file for both reading and writing. */
export const isUnsupported = (error: unknown) => ['ENOTSUP', 'ENOSYS'].includes(codeOf(error))

/**
 * Such a share also keeps no rights, for which Node gives up a whole copy. It does take one piece after the other. Fails
 * where the copy can only be read from its start, as over FTP: no sound could be played there.
 */
export async function copyFile(source: string, destination: string): Promise<void> {
  try {
    await files.copyFile(source, destination)
    await shareWithGroup(destination)
  } catch (error) {
    // Over FTP, Node is told of a broken disk instead.
    if (!isUnsupported(error) && codeOf(error) !== 'EIO') throw error
    await copyInPieces(source, destination)
    await removeIfUnplayable(destination)
  }
}

async function removeIfUnplayable(file: string): Promise<void> {
  const handle = await files.open(file)
  try {
    await handle.read(new Uint8Array(1), 0, 1, 1)
  } catch (error) {
    await files.rm(file, { force: true }).catch(() => {})
    throw error
  } finally {
    await handle.close()
  }
}

export async function copyInPieces(source: string, destination: string, signal?: AbortSignal): Promise<void> {
  // What can't be read replaces nothing.
  const from = await files.open(source)
  try {
    const { mode, size } = await from.stat()
    const to = await files.open(destination, 'w', mode)
    try {
      await to.writeFile(from.createReadStream({ autoClose: false }), { signal }).finally(() => to.close())
      // Waits until it is there. A server that had no room for the rest tells nobody who writes through the file manager.
      const { size: arrived } = await files.stat(destination)
      if (arrived < size) {
        const message = `ENOSPC: only ${arrived} of ${size} bytes arrived`
        throw Object.assign(new Error(message), { code: 'ENOSPC' })
      }
    } catch (error) {
      await files.rm(destination, { force: true }).catch(() => {})
      throw error
    }
  } finally {
    await from.close()
  }
}
