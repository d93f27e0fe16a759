import { verbolo_analytics_default as analytics } from '../foundation/cloud/verboloAnalytics'
import { Settings } from '../foundation/settings/Settings'
import { UserCanceledError } from '../foundation/tasks/errors'
import { TranscriptModel } from '../model/transcript/TranscriptModel'
import { getProviderForCurrentLanguage } from './recognizers/providers'
import type { TranscriptionResult } from './TranscriptionResult'

interface Attempt {
  readonly action: 'importer' | 'retranscribe'
  /** Seconds. */
  readonly duration: number
  readonly hasVisual: boolean
}

/** Tells the analytics how a transcription ended, and ends as it did. */
export async function reportTranscription<Outcome extends TranscriptionResult | TranscriptionResult[]>(
  attempt: Attempt,
  transcription: Promise<Outcome>,
): Promise<Outcome> {
  try {
    const outcome = await transcription
    const results: TranscriptionResult[] = Array.isArray(outcome) ? outcome : [outcome]
    sendAttempt(attempt, results.every(result => result.didTranscribe) ? 'completed' : 'failed', results)
    return outcome
  } catch (error) {
    sendAttempt(attempt, error === UserCanceledError ? 'canceled' : 'failed', [])
    throw error
  }
}

function sendAttempt(
  { action, duration, hasVisual }: Attempt,
  status: string,
  results: TranscriptionResult[],
) {
  const { totalWords, totalChars } = TranscriptModel.getAnalyticsMetrics(
    results.flatMap(result => result.transcriptItems),
  )
  analytics.transcriptionAttempted({
    provider: getProviderForCurrentLanguage(),
    'duration seconds': duration,
    format: hasVisual ? ['video', 'audio'] : ['audio'],
    language: Settings.transcriptionLanguageCode,
    words: totalWords,
    chars: totalChars,
    action,
    status,
    'consented to model training': false,
  })
}
