import { existsSync, globSync, readdirSync, statSync } from 'node:fs'
import { rename, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { makeProcessFolder, removeLeftBehind, tryToRemove } from '../../engine/node/files/processFolders'
import { Download, type ShowProgress } from './Download'
import { getModelCache } from './installedModels'

/**
 * `fill` gets another folder and tries what it has put there. So the folder is whole, or isn't there, and others may
 * fetch the same at the same time.
 */
export async function downloadFolder(
  folder: string,
  showProgress: ShowProgress,
  fill: (download: Download, unfinished: string) => Promise<void>,
): Promise<void> {
  const own = makeOwnFolder(dirname(folder))
  const unfinished = join(own, basename(folder))
  const download = new Download(showProgress)
  try {
    await fill(download, unfinished)
    await moveInto(folder, unfinished)
  } finally {
    download.end()
    await remove(own)
  }
}

/** Gives back the space of downloads that were cut off. */
export function clearUnfinishedDownloads(): void {
  for (const place of ['.', ...globSync('*', { cwd: getModelCache() })]) {
    const unfinished = join(getModelCache(), place, 'unfinished')
    if (existsSync(unfinished)) removeLeftBehind(unfinished)
  }
  // Older versions filled these.
  for (const path of globSync('{*,*/*}.partial', { cwd: getModelCache() })) {
    tryToRemove(join(getModelCache(), path))
  }
}

/** Beside the model: its place may be a link to another disk, and nothing can be renamed from one disk to another. */
function makeOwnFolder(place: string): string {
  try {
    return makeProcessFolder(join(place, 'unfinished'))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOSPC') throw error
    throw new Error(`the folder ${place} can't be written`)
  }
}

/** Who has fetched the same in the meantime was first, and may be using it. */
async function moveInto(folder: string, finished: string): Promise<void> {
  while (!holdsTheSame(folder, finished)) {
    try {
      return await rename(finished, folder)
    } catch (error) {
      if (!existsSync(folder)) throw error
      await remove(folder)
    }
  }
}

function holdsTheSame(folder: string, other: string): boolean {
  const getSize = (path: string) => statSync(path, { throwIfNoEntry: false })?.size
  return readdirSync(other, { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile())
    .map(entry => join(entry.parentPath, entry.name))
    .every(file => getSize(join(folder, file.slice(other.length))) === getSize(file))
}

const remove = (path: string) => rm(path, { recursive: true, force: true, maxRetries: 5 })
