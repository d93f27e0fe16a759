import type { Seconds } from '../../engine/times'
import { verbolo_analytics_default as analytics } from '../foundation/cloud/verboloAnalytics'
import { UserCanceledError } from '../foundation/tasks/errors'
import type { TranscriptItem } from '../model/transcript/TranscriptItem'
import { TranscriptModel } from '../model/transcript/TranscriptModel'
import { getProviderForCurrentLanguage } from './recognizers/providers'
import type { TranscriptionResult } from './TranscriptionResult'

interface Attempt {
  readonly languageCode: string
  readonly action: 'importer' | 'retranscribe' | 'recorder'
  readonly duration: Seconds
  readonly hasVisual: boolean
}

/** Tells the analytics how a transcription ended, and ends as it did. */
export async function reportBatchTranscriptionEvent<
  Outcome extends TranscriptionResult | TranscriptionResult[],
>(attempt: Attempt, transcription: Promise<Outcome>): Promise<Outcome> {
  try {
    const outcome = await transcription
    const results: TranscriptionResult[] = Array.isArray(outcome) ? outcome : [outcome]
    const status = results.every(result => result.didTranscribe) ? 'completed' : 'failed'
    reportTranscriptionAttempt(
      attempt,
      status,
      results.flatMap(result => result.transcriptItems),
    )
    return outcome
  } catch (error) {
    reportTranscriptionAttempt(attempt, error === UserCanceledError ? 'canceled' : 'failed', [])
    throw error
  }
}

export function reportTranscriptionAttempt(
  { action, languageCode, duration, hasVisual }: Attempt,
  status: 'completed' | 'failed' | 'canceled',
  items: readonly TranscriptItem[],
): void {
  const { totalWords, totalChars } = TranscriptModel.getAnalyticsMetrics(items)
  analytics.transcriptionAttempted({
    provider: getProviderForCurrentLanguage(languageCode),
    'duration seconds': duration,
    format: hasVisual ? ['video', 'audio'] : ['audio'],
    language: languageCode,
    words: totalWords,
    chars: totalChars,
    action,
    status,
    'consented to model training': false,
  })
}
