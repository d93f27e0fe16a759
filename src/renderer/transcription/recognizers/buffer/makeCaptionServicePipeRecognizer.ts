import { uploadAndSubmitCaptionJob } from '../../../foundation/cloud/captions/submitJobs'
import { waitForCaptionServiceResultsWithTimeout } from '../../../foundation/cloud/captions/waitForResults'
import { announceOtherLanguage } from '../installedRecognition'
import { PipeRecognizer } from './PipeRecognizer'

/** It uploads the sound and waits for a job of the caption service. */
export const makeCaptionServicePipeRecognizer = (languageCode: string) =>
  new PipeRecognizer(languageCode, async (sound, token, duration, timeoutMs, onHeard) => {
    const jobId = await uploadAndSubmitCaptionJob(sound, languageCode, token)
    const { words, heardLanguage } = await waitForCaptionServiceResultsWithTimeout(
      'transcription',
      jobId,
      token,
      duration,
      timeoutMs,
      onHeard,
    )
    if (heardLanguage) announceOtherLanguage(heardLanguage, languageCode)
    return [
      words.map(({ text, punctuated_text, start, end }) => ({
        word: text,
        punctuated_word: punctuated_text,
        start,
        end,
      })),
    ]
  })
