import type { FileHandle, FileWriter } from './nodeShim'

/** Writes one piece after the other, in the order of the calls. Opens the file with the first. */
export function createFileWriter(openFile: () => Promise<FileHandle>): FileWriter {
  let file: Promise<FileHandle> | undefined
  let last: Promise<unknown> = Promise.resolve()
  const open = () => {
    file ??= openFile()
    return file
  }
  return {
    write(data) {
      const writing = last.then(async () => (await open()).write(data))
      last = writing
      // Who doesn't await a write learns of its failure from `close`.
      writing.catch(() => {})
      return writing
    },
    async close() {
      try {
        await last
      } finally {
        await (await open()).close()
      }
    },
  }
}
