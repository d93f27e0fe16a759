import { open, rename, rm } from 'node:fs/promises'
import type { FileAccess } from '../media/FileAccess'

export class NodeFileAccess implements FileAccess {
  async replaceFile(path: string, content: string | Uint8Array): Promise<void> {
    const unfinished = `${path}.partial`
    try {
      const file = await open(unfinished, 'w')
      try {
        await file.writeFile(content)
        // Without this a power cut can leave the new name with nothing behind it.
        await file.sync()
      } finally {
        await file.close()
      }
      await rename(unfinished, path)
    } catch (error) {
      await rm(unfinished, { force: true })
      throw error
    }
  }
}
