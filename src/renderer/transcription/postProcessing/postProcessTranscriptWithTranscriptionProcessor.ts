import type { EditTime } from '../../../engine/times'
import type { CancelToken } from '../../foundation/tasks/cancellation'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { placeProcessorResult } from '../processor/placeProcessorResult'
import { postProcessTextWithNormalizedVolume } from '../processor/runTranscriptionProcessor'
import { logAlignmentFailure } from './alignTranscript'

/** Aligns the words that a range has. Never fails: after a failure or a cancel they stay as they are. */
export async function postProcessTranscriptWithTranscriptionProcessor(
  project: VerboloProject,
  start: EditTime,
  end: EditTime,
  token: CancelToken,
  languageCode: string,
): Promise<void> {
  try {
    const result = await postProcessTextWithNormalizedVolume(project, start, end, token, languageCode)
    if (result.transcriptItems.length === 0) {
      console.info('Expected transcript results after postprocessing, but got none. Doing nothing.')
    }
    placeProcessorResult(project, result, start, end, true)
  } catch (error) {
    logAlignmentFailure(error)
  }
}
