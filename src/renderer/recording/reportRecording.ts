import { verbolo_analytics_default as analytics } from '../foundation/cloud/verboloAnalytics'
import { Settings } from '../foundation/settings/Settings'
import { UserCanceledError } from '../foundation/tasks/errors'
import { TranscriptModel } from '../model/transcript/TranscriptModel'
import { getProviderForCurrentLanguage } from '../transcription/recognizers/providers'
import type { IncomingTranscribedAudio } from './IncomingTranscribedAudio'

/** Tells the analytics of a recording and of how its recognition went. */
export function reportRecording(
  { duration, transcriptItems }: IncomingTranscribedAudio,
  deviceId: string,
  isNewProject: boolean,
  errors: readonly Error[],
): void {
  const language = Settings.transcriptionLanguageCode
  analytics.recordingCreated({
    'duration seconds': Math.floor(duration),
    format: ['audio'],
    'aspect ratio': 'unknown',
    stream: 'microphone',
    device: Settings.inputDevices[deviceId] ?? 'unknown',
    'new project': isNewProject,
    languageCode: language,
  })
  const failure = errors.includes(UserCanceledError) ? 'canceled' : 'failed'
  analytics.transcriptionAttempted({
    provider: getProviderForCurrentLanguage(),
    'duration seconds': duration,
    format: ['audio'],
    language,
    ...TranscriptModel.getAnalyticsMetrics(transcriptItems),
    action: 'recorder',
    status: errors.length === 0 ? 'completed' : failure,
    'consented to model training': false,
  })
}
