import { readdir, stat } from 'node:fs/promises'
import { dirname, join, parse, resolve } from 'node:path'

export interface FolderEntry {
  name: string
  path: string
  isFolder: boolean
  size: number
  modified: number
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
    const names = await readdir(path)
    const entries = await Promise.all(names.map(name => readEntry(path, name)))
    const { compare } = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })
    const sorted = entries
      .filter(entry => entry !== undefined)
      .sort((one, other) => Number(other.isFolder) - Number(one.isFolder) || compare(one.name, other.name))
    return { ...listing, entries: sorted }
  } catch (error) {
    return { ...listing, entries: [], error: (error as Error).message }
  }
}

/** Links that lead nowhere are left out. */
async function readEntry(folder: string, name: string): Promise<FolderEntry | undefined> {
  const path = join(folder, name)
  const facts = await stat(path).catch(() => undefined)
  return facts && { name, path, isFolder: facts.isDirectory(), size: facts.size, modified: facts.mtimeMs }
}

function getParents(path: string) {
  const parents = []
  for (let folder = path; ; folder = dirname(folder)) {
    parents.unshift({ name: parse(folder).base || folder, path: folder })
    if (dirname(folder) === folder) return parents
  }
}
