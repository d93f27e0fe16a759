import { Settings } from '../../../foundation/settings/Settings'
import {
  basename,
  dirname,
  getFileIdentity,
  getFileNameWithoutExtension,
  join,
} from '../../../foundation/system/files'
import { getNodeShimForCurrentThread } from '../../../foundation/system/nodeShim'
import { getNamedTime } from './backupFiles'
import { type Backup, findBackups } from './findBackups'

/**
 * The backups of a folder are those of all projects in it: people keep copies of a project's file there, and so do
 * programs that keep folders in step, when two computers have saved. `saved` is the file to open.
 */
export async function isOfAnotherProject(
  backup: Backup,
  saved: Backup,
  originalTime: number,
): Promise<boolean> {
  const name = await readProjectFileName(backup.file)
  if (!name) return backup.time > saved.time && backup.time <= originalTime
  if (toPlainName(name) === toPlainName(saved.file)) return false
  const other = join(dirname(saved.file), name)
  const identity = await getFileIdentity(other)
  // It may be the same file by a link.
  if (identity !== undefined) return identity !== (await getFileIdentity(saved.file))
  // A project that is gone may be this one under an earlier name, unless its user has saved it and thrown it away.
  return backup.time > saved.time && isSavedSince(backup, other) && !(await mayComeFrom(name, saved.file))
}

/** Where capitals don't count, a file can have another identity by each spelling. */
const toPlainName = (file: string) => basename(file).normalize().toLowerCase()

/** As far as this computer knows. */
const isSavedSince = (backup: Backup, projectFile: string) =>
  getNamedTime(backup.file) < (Settings.projectSaves[projectFile]?.time ?? 0)

/** Whether the project was last saved under that name, and renamed or copied since. Earlier versions didn't note it. */
const mayComeFrom = async (name: string, projectFile: string) =>
  ['', name].includes(await readProjectFileName(projectFile))

/**
 * Backups of earlier versions don't tell their project. A copy has its name and some more, and what the project itself
 * has saved since then is no newer work of the copy. In milliseconds since 1970.
 */
export async function getOriginalTime(projectFile: string): Promise<number> {
  const isOriginal = ({ file }: Backup) => basename(projectFile).startsWith(getFileNameWithoutExtension(file))
  const [last] = (await findBackups(dirname(projectFile))).filter(isOriginal)
  return last?.time ?? 0
}

/** The author stands before the media and the words. Hundreds of backups can each hold hours of speech. */
const lengthOfAuthor = 2000

/** Of a project or a backup. Empty in those of earlier versions, and in what can't be read. */
async function readProjectFileName(file: string): Promise<string> {
  try {
    const { readFileBytes } = getNodeShimForCurrentThread().fs.promises
    const beginning = new TextDecoder().decode(await readFileBytes(file, 0, lengthOfAuthor))
    const [, name] = /"projectFile":("(?:[^"\\]|\\.)*")/.exec(beginning) ?? []
    return name ? basename(JSON.parse(name)) : ''
  } catch (error) {
    console.warn('Could not read whose file it is', file, error)
    return ''
  }
}
