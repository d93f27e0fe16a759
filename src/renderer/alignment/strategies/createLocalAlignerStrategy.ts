import { err, ok } from 'neverthrow'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { dirname, join, makeDirectory, removeDirectory } from '../../foundation/system/files'
import { getErrorFromUnknown } from '../../foundation/tasks/errors'
import { generateId } from '../../foundation/values/ids'
import { getFenra } from '../../model/project/engine/getFenra'
import type { AlignerStrategy } from './AlignerStrategy'
import { createDebugAlignmentBundle } from './createDebugAlignmentBundle'

/** Aligns with the engine, on a copy of the sound that it has written into the project's storage folder. */
export async function createLocalAlignerStrategy(
  modelFiles: readonly string[],
  storageDirectory: string,
  exportWavToPath: (path: string) => Promise<unknown>,
): Promise<AlignerStrategy> {
  const dataFolder = join(storageDirectory, 'verbolo-alignment')
  const wavPath = join(dataFolder, `speaker_${generateId()}`, 'toalign.wav')
  const removeData = () =>
    removeDirectory(dataFolder, true).catch(error => console.warn('Failed to cleanup aligner dir', error))

  await removeData()
  try {
    await makeDirectory(dirname(wavPath))
    await exportWavToPath(wavPath)
  } catch (error) {
    await removeData()
    throw error
  }

  return {
    engineName: 'norvane-forced-aligner',

    async align(segments, token) {
      console.info('Invoking Norvane Aligner')
      try {
        return ok({
          alignedWords: await getFenra().createAligner(modelFiles).getAlignedWords(wavPath, segments, token),
        })
      } catch (error) {
        return err({ error: getErrorFromUnknown(error) })
      }
    },

    async cleanup() {
      if (!channelFeatures.enableDebugMode) await removeData()
    },

    debugExport: segments =>
      createDebugAlignmentBundle(
        wavPath,
        segments,
        {},
        'local_alignment_does_not_include_caption_service_metadata',
      ),
  }
}
