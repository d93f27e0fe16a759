import { errAsync, okAsync, ResultAsync } from 'neverthrow'
import { dottedExtension, fileExtensions, fileNames } from '../../../foundation/constants'
import { getDefaultProjectDirectory } from '../../../foundation/settings/defaultFolders'
import { Settings } from '../../../foundation/settings/Settings'
import { getAndCreateStoragePath } from '../../../foundation/system/environment'
import {
  dirname,
  ENOENT,
  getChildDirectories,
  getChildFiles,
  join,
  readDirectorySafe,
  readFile,
  resolve,
} from '../../../foundation/system/files'
import { isUnfinishedRecording } from './mediaFiles'
import { getSourcesOfProjectFile, type ProjectFile } from './ProjectFile'

/**
 * The media that project files name, as full paths, for a clean-up that deletes what nobody needs. An error means
 * that one of the files couldn't be read: what it needs is unknown then, and nothing may be deleted.
 */
type Sources = ResultAsync<string[], unknown>

export function getTimelineSourcesFromFilePath(file: string, projectFolder: string): Sources {
  const read = async () => {
    const content = JSON.parse(await readFile(file)) as ProjectFile
    return getSourcesOfProjectFile(content).map(src => resolve(projectFolder, src))
  }
  return ResultAsync.fromPromise(read(), error => {
    console.warn('Error accessing file', file, error)
    return error
  })
}

/**
 * Of every project file in the folder, also of those that were saved under another name or with an error, and what
 * crashes left of recordings: no project names these yet.
 */
export function getCurrentProjectSources(projectFolder: string): Sources {
  const media = listUnlessMissing(getChildFiles(join(projectFolder, fileNames.projectData)))
  const unfinished = media.map(files => files.filter(isUnfinishedRecording))
  return ResultAsync.combine([readFolder(projectFolder, projectFolder), unfinished]).map(lists =>
    lists.flat(),
  )
}

/**
 * Of the folder's backups and of those of unsaved projects: who opens a backup by hand goes on recording into the
 * folder of the project that it comes from.
 */
export function getBackupProjectSources(projectFolder: string): Sources {
  const backups = readFolder(join(projectFolder, fileNames.autoSave), projectFolder)
  const unsaved = getUnsavedBackupFolders([projectFolder]).andThen(folders =>
    ResultAsync.combine(folders.map(folder => readFolder(folder, folder))),
  )
  return ResultAsync.combine([backups, unsaved.map(lists => lists.flat())]).map(lists => lists.flat())
}

export const getUnsavedBackupFolders = (moreParents: readonly string[]): Sources =>
  ResultAsync.combine(listUnsavedBackupFolders(moreParents)).map(lists => [...new Set(lists.flat())])

/**
 * The default folder follows the project that was opened last: backups of unsaved ones lie where it was at the time.
 * Each of these places is listed by itself, since one may be out of reach.
 */
export function listUnsavedBackupFolders(moreParents: readonly string[] = []): Sources[] {
  const earlierDefaults = Settings.recentProjects.map(project => dirname(dirname(project)))
  const parents = [
    getDefaultProjectDirectory(),
    getAndCreateStoragePath('documents'),
    ...Array.from(new Set([...earlierDefaults, ...moreParents]), parent => okAsync(parent)),
  ]
  return parents.map(parent =>
    parent.andThen(folder => listUnlessMissing(getChildDirectories(join(folder, fileNames.autoSave)))),
  )
}

function readFolder(folder: string, projectFolder: string): Sources {
  return getProjectFiles(folder)
    .andThen(files =>
      ResultAsync.combine(files.map(file => getTimelineSourcesFromFilePath(file, projectFolder))),
    )
    .map(lists => lists.flat())
}

/** Those of a missing folder are none. Links to project files count as such: they open, and need their media. */
export function getProjectFiles(folder: string): Sources {
  const entries = readDirectorySafe(folder).map(entries => entries.filter(entry => !entry.isDirectory))
  return listUnlessMissing(
    entries.map(files => files.map(file => join(folder, file.name)).filter(isProjectFile)),
  )
}

const projectExtension = dottedExtension(fileExtensions.verbolo)
/** Windows opens them in capitals, too. */
export const isProjectFile = (file: string) =>
  [projectExtension, `${projectExtension}.error`].some(ending => file.toLowerCase().endsWith(ending))

const listUnlessMissing = (listing: Sources): Sources =>
  listing.orElse(error => ((error as { code?: unknown }).code === ENOENT ? okAsync([]) : errAsync(error)))

const payloadKeys = ['verboloEditedWavPath', 'mediaPath', 'verboloTranscriptPath', 'verboloCaptionsPath']

/** What the video editor was given, as the paths stand in the payload. */
export async function getPayloadFiles(payloadFile?: string): Promise<string[]> {
  if (!payloadFile) return []
  try {
    const payload = JSON.parse(await readFile(payloadFile)) as Record<string, unknown>
    return payloadKeys
      .map(key => payload[key])
      .filter(path => typeof path === 'string' && path !== '') as string[]
  } catch (error) {
    console.warn('Error accessing payload data', error)
    return []
  }
}
