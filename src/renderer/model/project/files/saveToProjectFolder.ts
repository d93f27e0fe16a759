import { basename } from '../../../foundation/system/files'
import { getFenra } from '../engine/getFenra'
import type { VerboloProject } from '../VerboloProject'
import { addMediaFile, copyMediaFile } from './mediaFiles'

/** Copies a media file to the project's own, under that name where it is free, and answers the copy's path. */
export async function saveToProjectFolder(
  project: VerboloProject,
  source: string,
  name = basename(source),
): Promise<string> {
  const folder = await project.requireStorageDirectory()
  // Under the name of media that are missing, the file would be played in their place.
  const destination = await addMediaFile(copyMediaFile, source, folder, project.audioModel.getSources(), name)
  console.info(`Copying ${source} => ${destination}`)
  // It enters the project next.
  await getFenra().prepareFile(destination)
  return destination
}
