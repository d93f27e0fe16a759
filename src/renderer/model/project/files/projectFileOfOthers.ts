import { fileNames } from '../../../foundation/constants'
import {
  basename,
  dirname,
  existsAndHasAccess,
  getChildDirectories,
  getSize,
  isDirectory,
  join,
  lastModified,
  makeDirectory,
  relative,
} from '../../../foundation/files'
import { strings } from '../../../resources/strings'
import type { VerboloProject } from '../VerboloProject'
import { getNewBackupPath } from './backupFiles'
import { copyMediaFile, linkMediaFile } from './mediaFiles'

/**
 * An open project's file isn't ours alone: somebody saves the same project from another computer, or renames its folder.
 * So we remember what the file was like when we read or wrote it last.
 */
interface Version {
  path: string
  time: number
  size: number
  /** Found where the folder seems to have moved. It may also be a copy that somebody wants to keep. */
  isFound?: boolean
}

const knownVersions = new WeakMap<VerboloProject, Version>()

/** A missing file has the size 0. */
export async function readVersion(path: string): Promise<Version> {
  const [time, size] = await Promise.all([lastModified(path), getSize(path)])
  return { path, time, size }
}

export function rememberVersion(project: VerboloProject, version: Version): void {
  knownVersions.set(project, version)
}

/** Some disks round times, to two seconds at most. */
const isSameVersion = (one: Version, other: Version) =>
  one.size === other.size && Math.abs(one.time - other.time) <= 2000

/** For a save that is going to replace a project file: what others saved there becomes a backup. */
export async function keepVersionOfOthers(project: VerboloProject, path: string): Promise<void> {
  const found = await readVersion(path)
  const known = knownVersions.get(project)
  const isOurs = known?.path === path && !known.isFound && isSameVersion(known, found)
  if (found.size === 0 || isOurs) return
  const backup = getNewBackupPath(join(dirname(path), fileNames.autoSave))
  console.warn(`${path} was saved by somebody else, whose version is now ${backup}`)
  await makeDirectory(dirname(backup))
  await copyMediaFile(path, backup)
}

/**
 * Finds the folder of an open project after somebody renamed it, or when the project is saved to where it was moved.
 * Throws when the folder is gone: made anew, it would lack the project's media.
 */
export async function followMovedFolder(project: VerboloProject): Promise<void> {
  const { audioModel } = project
  const known = knownVersions.get(project)
  if (!known || (await getSize(known.path)) > 0) return
  const folder = dirname(known.path)
  if (await hasAllMedia(project, folder)) return
  const isOwnFolder = project.fileOnDisk === known.path
  const newFolder = await findFolder(known, isOwnFolder ? null : project.getProjectBaseDirectory())
  if (newFolder === null) {
    if (!isOwnFolder || (await isDirectory(folder))) return
    throw new Error(strings.errorMessage.projectFolderMissing(folder))
  }

  console.info(`The project’s folder moved: ${folder} => ${newFolder}`)
  audioModel.rebaseSources(folder, newFolder)
  for (const source of audioModel.getSources()) {
    // A recording that ended since then made the old folder anew.
    const late = join(folder, relative(newFolder, source))
    if (!(await existsAndHasAccess(source)) && (await existsAndHasAccess(late)))
      await linkMediaFile(late, source)
  }
  const path = join(newFolder, basename(known.path))
  rememberVersion(project, { ...known, path, isFound: true })
  // Not when it got another place in the meantime.
  if (project.fileOnDisk !== known.path) return
  project.fileOnDisk = path
  project.storageDirectory = join(newFolder, fileNames.projectData)
}

/** Somebody deleted only the project file then. */
async function hasAllMedia(project: VerboloProject, folder: string): Promise<boolean> {
  if (!(await isDirectory(folder))) return false
  const media = project.audioModel.getSources().filter(source => dirname(dirname(source)) === folder)
  return (await Promise.all(media.map(source => existsAndHasAccess(source)))).every(exists => exists)
}

async function findFolder(known: Version, target: string | null): Promise<string | null> {
  const siblings = await getChildDirectories(dirname(dirname(known.path))).unwrapOr([])
  for (const folder of target ? [target, ...siblings] : siblings) {
    if (isSameVersion(known, await readVersion(join(folder, basename(known.path))))) return folder
  }
  return null
}
