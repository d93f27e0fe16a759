import type { ResultAsync } from 'neverthrow'
import { fileNames } from '../../renderer/foundation/constants'
import { getDefaultProjectDirectory } from '../../renderer/foundation/settings/defaultFolders'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { getAndCreateStoragePath } from '../../renderer/foundation/system/environment'
import {
  basename,
  dirname,
  getChildDirectories,
  join,
  lastModified,
  readFile,
} from '../../renderer/foundation/system/files'
import { readInTurn } from '../../renderer/foundation/system/silentDrives'
import {
  getProjectFiles,
  getTimelineSourcesFromFilePath,
  getUnsavedBackupFolders,
  inTurn,
} from '../../renderer/model/project/files/projectSources'

/**
 * The names of the temporary recordings that projects and backups play, as far as these were written since that time.
 * Throws when one of them can't be read: nobody knows then what it needs.
 */
export async function findNeededRecordings(folder: string, since: number): Promise<Set<string>> {
  const names = new Set<string>()
  for (const projectFolder of await findProjectFolders(folder)) {
    for (const file of await list(() => getProjectFiles(projectFolder))) {
      if ((await readInTurn(() => lastModified(file))) < since || !(await mayNameRecordings(file))) continue
      for (const source of await orThrow(getTimelineSourcesFromFilePath(file, projectFolder))) {
        if (basename(dirname(source)) === fileNames.temporaryRecordings) names.add(basename(source))
      }
    }
  }
  return names
}

/** Far quicker than to parse them all: somebody who quits may soon start again. */
async function mayNameRecordings(file: string): Promise<boolean> {
  const text = await readInTurn(() => readFile(file))
  const isCutOff = !text.trimEnd().endsWith('}')
  return isCutOff || text.includes(fileNames.temporaryRecordings)
}

async function findProjectFolders(recordings: string): Promise<Set<string>> {
  // A chosen folder that is gone may come back with its drive, and its backups still need their recordings.
  const chosen = Settings.defaultProjectDirectory
  if (chosen) await orThrow(inTurn(() => getChildDirectories(chosen)))
  const folders = Settings.recentProjects.map(dirname)
  const unsaved = await orThrow(getUnsavedBackupFolders([recordings, ...folders]))
  const firstDefault = await orThrow(getAndCreateStoragePath('documents'))
  for (const parent of [await orThrow(getDefaultProjectDirectory()), firstDefault, recordings]) {
    folders.push(parent, ...(await list(() => getChildDirectories(parent))))
  }
  return new Set([...folders, ...folders.map(folder => join(folder, fileNames.autoSave)), ...unsaved])
}

/** A folder that is gone or closed to us holds nothing that we could open. */
async function list(listing: () => ResultAsync<string[], unknown>): Promise<string[]> {
  const paths = await inTurn(listing)
  if (paths.isOk()) return paths.value
  if (['ENOENT', 'EACCES', 'EPERM'].includes(String((paths.error as { code?: unknown }).code))) return []
  throw paths.error
}

async function orThrow<Value>(running: ResultAsync<Value, unknown>): Promise<Value> {
  const result = await running
  if (result.isErr()) throw result.error
  return result.value
}
