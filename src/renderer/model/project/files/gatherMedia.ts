import { basename, dirname, existsAndHasAccess, isAbsolute, join, resolve } from '../../../foundation/files'
import { getTemporaryRecordingFullPath } from '../../../foundation/settings/defaultFolders'
import type { VerboloProject } from '../VerboloProject'
import { copyMediaFile, findFreePath, linkMediaFile } from './mediaFiles'

const videoEditorFiles = ['kvbEditListPath', 'kvbPayloadPath', 'kvbExportAudioPath'] as const

/**
 * Brings a project's media into its own folder. Only recordings that wait in the temporary folder can be moved: what
 * lies elsewhere may belong to another project, and is copied.
 *
 * Returns the files that moved. They are still in their old place too, where the backups look for them: delete them
 * only when the project file is written.
 */
export async function gatherMedia(project: VerboloProject, operation: 'copy' | 'move'): Promise<string[]> {
  const { audioModel, metadata, storageDirectory: folder } = project
  if (!folder) return []
  const recordings = operation === 'move' ? await getTemporaryRecordingFullPath().unwrapOr('') : ''
  const moved: string[] = []

  const bring = async (source: string, destination: string) => {
    const moves = recordings !== '' && isIn(recordings, source)
    console.info(`${moves ? 'Moving' : 'Copying'} ${source} => ${destination}`)
    if (!moves) return copyMediaFile(source, folder, destination)
    await linkMediaFile(source, folder, destination)
    moved.push(source)
  }

  for (const source of audioModel.getSources()) {
    if (isIn(folder, source)) continue
    if (!(await existsAndHasAccess(source))) {
      // It keeps its path, and is found there when it comes back.
      console.warn('A media file is missing', source)
      continue
    }
    const destination = await findFreePath(folder, basename(source), audioModel.getSources())
    await bring(source, destination)
    audioModel.updateSourcePath(source, destination)
    if (metadata.getMeta('kvbSourceAudioPath') === source) metadata.setMeta('kvbSourceAudioPath', destination)
  }

  for (const key of videoEditorFiles) {
    const source = metadata.getMeta(key)
    // Before its files exist, the edit list has a text here that is no path.
    if (!isAbsolute(source)) continue
    const destination = join(folder, basename(source))
    metadata.setMeta(key, destination)
    if (!isIn(folder, source) && (await existsAndHasAccess(source))) await bring(source, destination)
  }
  return moved
}

const isIn = (folder: string, file: string) => dirname(resolve(file)) === resolve(folder)
