import * as files from 'node:fs/promises'

const codeOf = (error: unknown) => (error as NodeJS.ErrnoException).code ?? ''

/** A network share that was opened in the desktop's file manager opens no file for both reading and writing. */
export const isUnsupported = (error: unknown) => ['ENOTSUP', 'ENOSYS'].includes(codeOf(error))

/**
 * Such a share also keeps no rights, for which Node gives up a whole copy, or finds no place within a file. It does take
 * and give one piece after the other.
 */
export async function copyFile(source: string, destination: string): Promise<void> {
  try {
    await files.copyFile(source, destination)
  } catch (error) {
    if (!isUnsupported(error) && !['EIO', 'ESPIPE'].includes(codeOf(error))) throw error
    await copyInPieces(source, destination)
  }
}

export async function copyInPieces(source: string, destination: string, signal?: AbortSignal): Promise<void> {
  // What can't be read replaces nothing.
  const from = await files.open(source)
  try {
    const to = await files.open(destination, 'w', (await from.stat()).mode)
    try {
      await to.writeFile(from.createReadStream({ autoClose: false }), { signal }).finally(() => to.close())
    } catch (error) {
      await files.rm(destination, { force: true }).catch(() => {})
      throw error
    }
  } finally {
    await from.close()
  }
}
