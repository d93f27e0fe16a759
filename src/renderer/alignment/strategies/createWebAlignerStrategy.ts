/*
 * Sends the sound and the segments to the caption service, waits for the job and turns its words
 * into aligned words. The facts of the job are gathered on the way, so the outcome carries as many
 * of them as were known when it ended, and the debug export can write them.
 */
import { err, ok } from 'neverthrow'
import type { Seconds } from '../../../engine/times'
import { uploadAndSubmitAlignmentCaptionJob } from '../../foundation/cloud/captions/submitJobs'
import { waitForCaptionServiceResultsWithTimeout } from '../../foundation/cloud/captions/waitForResults'
import { readStreamChunks, streamOf } from '../../foundation/tasks/byteStreams'
import { getErrorFromUnknown } from '../../foundation/tasks/errors'
import type { AlignerStrategy, CaptionJobFacts } from './AlignerStrategy'
import { createDebugAlignmentBundle } from './createDebugAlignmentBundle'
import { segmentsToTextgridFile } from './segmentsToTextgridFile'

/** Aligns in a job of the caption service. */
export const createWebAlignerStrategy = (
  opus: Uint8Array<ArrayBuffer>,
  languageCode: string,
  duration: Seconds,
): AlignerStrategy => ({
  engineName: 'caption-service',

  async align(segments, token) {
    // Declared outside the `try` so that the `catch` can read it: a failed upload gives no ids, a
    // failed wait still gives both.
    let job: CaptionJobFacts = {}
    try {
      // Built inside the `try`, so that even an empty list of segments, which throws here, ends as
      // an error outcome.
      const textGrid = new Blob([segmentsToTextgridFile(segments)], { type: 'text/plain' })
      const { captionJobId, configurationId } = await uploadAndSubmitAlignmentCaptionJob(
        await readStreamChunks(streamOf(opus), token),
        textGrid,
        languageCode,
        token,
      )
      job = { captionJobId, captionServiceConfigurationId: configurationId }
      const result = await waitForCaptionServiceResultsWithTimeout('alignment', captionJobId, token, duration)
      const alignedWords = result.words.map(({ start, end, punctuated_text }) => ({
        start,
        end,
        text: punctuated_text,
      }))
      return ok({ ...job, captionServiceRawResults: result, alignedWords })
    } catch (error) {
      return err({ ...job, error: getErrorFromUnknown(error) })
    }
  },

  // Both sides of the outcome hold the job's facts, so a failed job is exported in the same way.
  debugExport: (segments, outcome) =>
    createDebugAlignmentBundle(
      opus,
      segments,
      outcome.isOk() ? outcome.value : outcome.error,
      'caption_job_may_have_failed_before_job_submission',
    ),
})
