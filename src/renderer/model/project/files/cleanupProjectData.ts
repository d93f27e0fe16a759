import { ResultAsync } from 'neverthrow'
import { fileExtensions, fileNames } from '../../../foundation/constants'
import {
  dirname,
  getChildFiles,
  getExtension,
  getFileLinkInfo,
  join,
  unlinkIfExists,
} from '../../../foundation/system/files'
import { readInTurn } from '../../../foundation/system/silentDrives'
import {
  getBackupProjectSources,
  getCurrentProjectSources,
  getPayloadFiles,
  getTimelineSourcesFromFilePath,
  inTurn,
} from './projectSources'

/**
 * Deletes the files in "Project Data" that no project file, no backup and no link to the video editor needs. Only for
 * a project that is being closed: what was recorded since its last save is in none of these. Never fails.
 */
export async function cleanupProjectData(projectFile: string): Promise<void> {
  const folder = dirname(projectFile)
  const dataFolder = join(folder, fileNames.projectData)
  // It may lead to a folder that other projects share, and in a project that somebody has sent, to any folder.
  if ((await readInTurn(() => getFileLinkInfo(dataFolder)).catch(() => null))?.isSymbolicLink) return
  const files = await inTurn(() => getChildFiles(dataFolder)).unwrapOr([])
  if (files.length === 0) return
  const sources = await ResultAsync.combine([
    // A project file that has vanished isn't listed among those of its folder, but may come back.
    getTimelineSourcesFromFilePath(projectFile, folder),
    getCurrentProjectSources(folder),
    getBackupProjectSources(folder),
  ])
  if (sources.isErr())
    return console.warn('Nothing is cleaned up: nobody knows what is needed', sources.error)
  const needed = new Set([...sources.value.flat(), ...(await getKelvistaSyncFiles(files))].map(toName))
  await Promise.all(files.filter(file => !needed.has(toName(file))).map(unlinkIfExists))
}

async function getKelvistaSyncFiles(files: readonly string[]): Promise<string[]> {
  const payload = files.find(file => toName(file) === fileNames.kelvistaSync.payloadFile)
  return [
    ...files.filter(file => getExtension(file) === fileExtensions.json),
    ...(await getPayloadFiles(payload)),
  ]
}

/**
 * Whole paths can differ for one file: by a link on the way, by their case, or by the system that wrote them. Keeping
 * a file too many costs only space.
 */
const toName = (path: string) =>
  path
    .replace(/^.*[\\/]/s, '')
    .normalize()
    .toLowerCase()
