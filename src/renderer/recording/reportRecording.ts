import { verbolo_analytics_default as analytics } from '../foundation/cloud/verboloAnalytics'
import { Settings } from '../foundation/settings/Settings'
import { UserCanceledError } from '../foundation/tasks/errors'
import { reportTranscriptionAttempt } from '../transcription/reportTranscription'
import type { IncomingTranscribedAudio } from './IncomingTranscribedAudio'

/** Tells the analytics of a recording and of how its recognition went. */
export function reportRecording(
  { duration, transcriptItems }: IncomingTranscribedAudio,
  deviceId: string,
  languageCode: string,
  isNewProject: boolean,
  errors: readonly Error[],
): void {
  analytics.recordingCreated({
    'duration seconds': Math.floor(duration),
    format: ['audio'],
    'aspect ratio': 'unknown',
    stream: 'microphone',
    device: Settings.inputDevices[deviceId] ?? 'unknown',
    'new project': isNewProject,
    languageCode,
  })
  const failure = errors.includes(UserCanceledError) ? 'canceled' : 'failed'
  const attempt = { action: 'recorder', languageCode, duration, hasVisual: false } as const
  reportTranscriptionAttempt(attempt, errors.length === 0 ? 'completed' : failure, transcriptItems)
}
