import { basename, extname, getFileLinkInfo, join, unlinkIfExists } from '../../../foundation/files'
import { getNodeShimForCurrentThread } from '../../../foundation/nodeShim'

/** A path in the folder that no file has, nor any of the `reserved` ones: a missing file may come back. */
export async function findFreePath(folder: string, name: string, reserved: readonly string[]) {
  const extension = extname(name)
  const start = basename(name, extension).slice(0, 60)
  let path = join(folder, name)
  for (let number = 2; reserved.includes(path) || (await getFileLinkInfo(path)); number++) {
    path = join(folder, `${start} (${number})${extension}`)
  }
  return path
}

/** The destination gets the whole file or, when that fails, nothing. */
export async function copyMediaFile(source: string, folder: string, destination: string): Promise<void> {
  const files = getNodeShimForCurrentThread().fs.promises
  // Not the destination's name with an ending: a long name would become too long.
  const unfinished = join(folder, 'media.partial')
  try {
    await files.copyFile(source, unfinished)
    await files.rename(unfinished, destination)
  } catch (error) {
    await unlinkIfExists(unfinished)
    throw error
  }
}

/** The source stays, too. A second name costs no time and no space, but not every disk has them. */
export async function linkMediaFile(source: string, folder: string, destination: string): Promise<void> {
  const files = getNodeShimForCurrentThread().fs.promises
  try {
    await files.link(source, destination)
  } catch {
    await copyMediaFile(source, folder, destination)
    // The source is going to be deleted.
    await files.sync(destination)
  }
}
