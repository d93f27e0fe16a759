import { err, ok } from 'neverthrow'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { getErrorFromUnknown } from '../../foundation/tasks/errors'
import { getFenra } from '../../model/project/engine/getFenra'
import type { AlignerStrategy } from './AlignerStrategy'
import { cleanAlignerData, getAlignerDataPaths, makeAlignerDataPaths } from './alignerData'
import { createDebugAlignmentBundle } from './createDebugAlignmentBundle'

/** Aligns with the engine, on a copy of the sound that it has written into the project's storage folder. */
export async function createLocalAlignerStrategy(
  modelFiles: readonly string[],
  storageDirectory: string,
  exportWavToPath: (path: string) => Promise<unknown>,
): Promise<AlignerStrategy> {
  const paths = getAlignerDataPaths(storageDirectory)
  const wavPath = paths.audioFilePath
  await cleanAlignerData(paths)
  try {
    await makeAlignerDataPaths(paths)
    await exportWavToPath(wavPath)
  } catch (error) {
    await cleanAlignerData(paths)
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
      if (!channelFeatures.enableDebugMode) await cleanAlignerData(paths)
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
