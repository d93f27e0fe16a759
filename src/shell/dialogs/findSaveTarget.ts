import { lstat } from 'node:fs/promises'
import { basename, dirname, resolve, sep } from 'node:path'
import { askDrive, isFolder } from '../system/askDrive'
import { readTypedPath } from './readTypedPath'

export interface SaveTarget {
  kind: 'new' | 'existing' | 'folder' | 'unreachable'
  path: string
  name: string
}

export interface SaveRequest {
  folder: string
  /** A name, or a path from the folder or from the root. */
  typed: string
  /** Those of the chosen kind of file first. */
  extensions: string[]
}

/**
 * What a name in the save dialog stands for. The file system is asked, not the folder's listing: only it knows which
 * spellings it takes for the same name, and what has been put there since.
 */
export async function findSaveTarget({ folder, extensions, ...request }: SaveRequest): Promise<SaveTarget> {
  const typed = readTypedPath(request.typed)
  const namesFolder = typed.endsWith('/') || typed.endsWith(sep) || /^\.\.?$/.test(basename(typed))
  const path = resolve(folder, namesFolder ? typed : complete(typed, extensions))
  const target = { path, name: basename(path) }
  if (await isFolder(path)) return { ...target, kind: 'folder' }
  try {
    // A link that leads nowhere would be replaced as well.
    await askDrive(path, lstat)
    return { ...target, kind: namesFolder ? 'unreachable' : 'existing' }
  } catch (error) {
    const isFree = (error as NodeJS.ErrnoException).code === 'ENOENT' && !namesFolder
    return { ...target, kind: isFree && (await isFolder(dirname(path))) ? 'new' : 'unreachable' }
  }
}

/** What follows the last full stop of "Episode 1.2" is no extension: only those that the dialog offers are. */
function complete(name: string, extensions: string[]): string {
  const [chosen = '*'] = extensions
  const hasOne = extensions.some(extension => name.toLowerCase().endsWith(`.${extension}`))
  return chosen === '*' || hasOne ? name : `${name}.${chosen}`
}
