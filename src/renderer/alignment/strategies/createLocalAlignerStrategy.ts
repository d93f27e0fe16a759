/*
 * Prepares a WAV file once and gives back a strategy whose calls all work on that file. Errors
 * during the preparation reject, while errors of an alignment come back as its outcome. A debug
 * export copies the WAV, so it has to run before a cleanup that removes it.
 */
import { err, ok } from 'neverthrow'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import type { CancelToken } from '../../foundation/tasks/cancellation'
import { getErrorFromUnknown } from '../../foundation/tasks/errors'
import { getFenra } from '../../model/project/engine/getFenra'
import type { AlignerSegment, AlignerStrategy } from './AlignerStrategy'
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
  // Must come before the folder is made, since it removes the whole parent folder.
  await cleanAlignerData(paths)
  try {
    await makeAlignerDataPaths(paths)
    await exportWavToPath(wavPath)
  } catch (error) {
    // The caller gets no strategy on which to call `cleanup`, so a half-written copy has to go
    // here.
    await cleanAlignerData(paths)
    throw error
  }

  return {
    engineName: 'norvane-forced-aligner',

    async align(segments, token) {
      try {
        // Without this `await`, a rejection would slip past the `catch` and `align` would fail.
        return ok({ alignedWords: await invokeAlignerFromRenderer(modelFiles, wavPath, segments, token) })
      } catch (error) {
        return err({ error: getErrorFromUnknown(error) })
      }
    },

    async cleanup() {
      // In debug mode the WAV stays on disk until the next strategy for this project is created.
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

function invokeAlignerFromRenderer(
  modelFiles: readonly string[],
  wavPath: string,
  segments: readonly AlignerSegment[],
  token: CancelToken,
) {
  console.info('Invoking Norvane Aligner')
  return getFenra().createAligner(modelFiles).getAlignedWords(wavPath, segments, token)
}
