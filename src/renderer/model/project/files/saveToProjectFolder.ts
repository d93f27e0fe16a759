import {
  basename,
  copyFile,
  existsAndHasAccess,
  extname,
  join,
  unlinkIfExists,
} from '../../../foundation/system/files'
import type { VerboloProject } from '../VerboloProject'

/** Copies a media file to the project's own, under its name where that is free, and answers the copy's path. */
export async function saveToProjectFolder(project: VerboloProject, source: string): Promise<string> {
  const destination = await getImportDestination(project, source)
  console.info('Copying %s => %s', source, destination)
  const copied = await copyFile(source, destination)
  if (copied.isOk()) return destination
  await unlinkIfExists(destination)
  throw copied.error
}

async function getImportDestination(project: VerboloProject, source: string): Promise<string> {
  const path = join(await project.requireStorageDirectory(), basename(source))
  // Under the name of media that are missing, the file would be played in their place.
  const isTaken = project.audioModel.getSources().includes(path) || (await existsAndHasAccess(path))
  return isTaken ? project.generateFilePath(extname(source)) : path
}
