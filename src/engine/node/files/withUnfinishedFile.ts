import { rmSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'

const unfinishedFiles = new Set<string>()

process.on('exit', () => {
  for (const path of unfinishedFiles) {
    try {
      // Windows lets go of a file only some moments after the program that wrote it has ended.
      rmSync(path, { force: true, maxRetries: 5, retryDelay: 50 })
    } catch {}
  }
})

/**
 * Gives out a path beside the file, for what is to be renamed to it once it is whole. What still stands there in the
 * end goes, also when the process ends first.
 */
export async function withUnfinishedFile<Result>(
  file: string,
  write: (unfinished: string) => Promise<Result>,
): Promise<Result> {
  // Not the file's name with an ending: somebody else may be writing the same file, and a long name has no room.
  const unfinished = join(dirname(file), `${crypto.randomUUID()}.partial`)
  unfinishedFiles.add(unfinished)
  try {
    return await write(unfinished)
  } catch (error) {
    // The user knows only the file itself.
    if (error instanceof Error) error.message = error.message.replaceAll(unfinished, file)
    throw error
  } finally {
    // What can't go yet gets another try when the process ends.
    await rm(unfinished, { force: true }).then(
      () => unfinishedFiles.delete(unfinished),
      () => {},
    )
  }
}
