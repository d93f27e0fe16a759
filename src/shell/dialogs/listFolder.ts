import type { Dirent } from 'node:fs'
import { readdir, readlink, stat } from 'node:fs/promises'
import { dirname, join, parse, resolve } from 'node:path'
import { askDrive, DriveSilence, findDrive, isAnyDriveSilent, listMounts } from '../system/askDrive'
import { explainFailure } from './explainFailure'

export interface FolderEntry {
  name: string
  path: string
  isFolder: boolean
  /** Unknown, as is `modified`, where a drive doesn't answer. */
  size?: number
  modified?: number
}

export interface FolderListing {
  path: string
  /** From the root to the folder itself. */
  parents: { name: string; path: string }[]
  entries: FolderEntry[]
  error?: string
}

/** What a file dialog shows of a folder: folders first, then files, each by name. */
export async function listFolder(folder: string): Promise<FolderListing> {
  const path = resolve(folder)
  const listing = { path, parents: getParents(path) }
  try {
    const found = await askDrive(path, () => readdir(path, { withFileTypes: true }))
    const entries = await Promise.all(found.map(createEntryReader(path)))
    const { compare } = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })
    const sorted = entries
      .filter(entry => entry !== undefined)
      .sort((one, other) => Number(other.isFolder) - Number(one.isFolder) || compare(one.name, other.name))
    return { ...listing, entries: sorted }
  } catch (error) {
    return { ...listing, entries: [], error: explainFailure(error) }
  }
}

function createEntryReader(folder: string) {
  const mounts = listMounts()
  const ownDrive = findDrive(folder, mounts)
  let lastAnswer = Promise.resolve<unknown>(undefined)

  /** For other drives. If they were all silent, they would keep every thread that serves files. */
  function askInTurn(path: string) {
    const answer = lastAnswer.then(() => {
      if (isAnyDriveSilent()) throw new DriveSilence()
      return askDrive(path, path => stat(path))
    })
    lastAnswer = answer.catch(() => {})
    return answer
  }

  return async (found: Dirent): Promise<FolderEntry | undefined> => {
    const { name } = found
    const path = join(folder, name)
    try {
      const target = found.isSymbolicLink() ? resolve(folder, await readlink(path)) : path
      const isOnOwnDrive = found.isFile() || findDrive(target, mounts) === ownDrive
      const facts = await (isOnOwnDrive ? stat(path) : askInTurn(path))
      return { name, path, isFolder: facts.isDirectory(), size: facts.size, modified: facts.mtimeMs }
    } catch (error) {
      // A link that leads nowhere is left out.
      return error instanceof DriveSilence ? { name, path, isFolder: !found.isFile() } : undefined
    }
  }
}

function getParents(path: string) {
  const parents = []
  for (let folder = path; ; folder = dirname(folder)) {
    parents.unshift({ name: parse(folder).base || folder, path: folder })
    if (dirname(folder) === folder) return parents
  }
}
