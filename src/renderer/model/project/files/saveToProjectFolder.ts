import type { VerboloProject } from '../VerboloProject'
import { addMediaFile, copyMediaFile } from './mediaFiles'

/** Copies a media file to the project's own, under its name where that is free, and answers the copy's path. */
export async function saveToProjectFolder(project: VerboloProject, source: string): Promise<string> {
  const folder = await project.requireStorageDirectory()
  // Under the name of media that are missing, the file would be played in their place.
  const destination = await addMediaFile(copyMediaFile, source, folder, project.audioModel.getSources())
  console.info(`Copying ${source} => ${destination}`)
  return destination
}
