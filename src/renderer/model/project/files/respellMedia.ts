import { fileNames } from '../../../foundation/constants'
import { basename, dirname, join, readDirectorySafe } from '../../../foundation/system/files'
import { getSourceEntries, type ProjectFile } from './ProjectFile'

/**
 * A Mac takes the accents in a file's name for letters of their own, and so do ZIP files from there. The name looks the
 * same, but other systems find no file by the old one. Gives the media in the project's folder the names that the disk
 * has, and answers whether any is a new one.
 */
export async function respellMedia(file: ProjectFile, projectFolder: string): Promise<boolean> {
  const media = getSourceEntries(file).filter(
    ({ src }) => dirname(src) === fileNames.projectData && hasSpellings(src),
  )
  if (media.length === 0) return false
  const folder = join(projectFolder, fileNames.projectData)
  const found = new Set((await readDirectorySafe(folder).unwrapOr([])).map(({ name }) => name))
  const missing = media.filter(({ src }) => !found.has(basename(src)))
  // Two media can differ in nothing but that: a name that one of them has isn't the other's.
  for (const { src } of media) found.delete(basename(src))
  const unnamed = Map.groupBy(found, name => name.normalize())
  let hasRespelled = false
  for (const entry of missing) {
    const names = unnamed.get(basename(entry.src).normalize())
    if (names?.length !== 1) continue
    entry.src = join(folder, names[0])
    hasRespelled = true
  }
  return hasRespelled
}

const hasSpellings = (path: string) => path.normalize('NFD') !== path.normalize('NFC')
