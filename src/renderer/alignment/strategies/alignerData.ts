// Where one run of the local aligner keeps its copy of the sound.
import { join, makeDirectory, removeDirectory } from '../../foundation/system/files'
import { generateId } from '../../foundation/values/ids'

type DataPaths = ReturnType<typeof getAlignerDataPaths>

export function getAlignerDataPaths(projectStorageDirectory: string) {
  const alignmentDataPath = join(projectStorageDirectory, 'verbolo-alignment')
  const alignmentSpeakerPath = join(alignmentDataPath, `speaker_${generateId()}`)
  return { alignmentDataPath, alignmentSpeakerPath, audioFilePath: join(alignmentSpeakerPath, 'toalign.wav') }
}

export const makeAlignerDataPaths = (paths: DataPaths) => makeDirectory(paths.alignmentSpeakerPath)

/** Also what earlier runs have left. Never fails. */
export const cleanAlignerData = (paths: DataPaths) =>
  removeDirectory(paths.alignmentDataPath, true).catch(error =>
    console.warn('Failed to cleanup aligner dir', error),
  )
