import type { Seconds } from '../../../engine/times'
import { willAlignerRunForLanguage } from '../../foundation/settings/alignerLanguages'
import type { CancelToken } from '../../foundation/tasks/cancellation'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { Transcript } from '../../model/transcript/Transcript'
import { startPostProcessingProgressTimer } from '../transcriptionProgress'
import { alignTranscript } from './alignTranscript'
import { cleanUpWords } from './cleanUpWords'

/**
 * Makes recognised words a part of the document: those of `transcript` take the range with clean pauses,
 * exact times and paragraphs. Answers whether they were aligned; a cancel only leaves that out.
 */
export async function performPostProcessingOld(
  project: VerboloProject,
  transcript: Transcript,
  didTranscribe: boolean,
  start: Seconds,
  end: Seconds,
  opusBuffer: Uint8Array<ArrayBuffer> | null,
  shouldAlign: boolean,
  token: CancelToken,
  languageCode: string,
): Promise<boolean> {
  if (start >= end) throw new Error(`Invalid selection of [${start}, ${end}] for postprocessing`)
  const willAlign = shouldAlign && willAlignerRunForLanguage(languageCode)
  const stopTimer = willAlign ? startPostProcessingProgressTimer(end - start, languageCode) : undefined
  try {
    let didAlign = false
    await cleanUpWords(project, [{ transcript, start, end }], async () => {
      if (!shouldAlign) return console.info('Skipping alignment during post processing')
      if (!opusBuffer) throw new Error('An opus buffer is required for alignment')
      didAlign = await alignTranscript(
        project,
        project.transcript,
        start,
        end,
        opusBuffer,
        token,
        languageCode,
      )
    })
    project.update(() => {
      const range = [project.editIndex(start), project.editIndex(end)] as const
      project.transcriptModel.setSectionTranscriptionMetadataInRange(...range, didTranscribe, didAlign)
    }, false)
    await project.onTranscriptionFinished()
    return didAlign
  } finally {
    stopTimer?.()
  }
}
