import type { Seconds } from '../../engine/times'
import { Settings } from '../foundation/settings/Settings'
import { clamp } from '../foundation/values/numeric'
import { strings } from '../resources/strings'
import { updateProgress } from '../stores/progressRequests'
import { getUiOptionsState, updateProgressState } from '../stores/useUiOptionsStore'
import { getAudioDurationToProcessingDurationFactors } from './recognizers/providers'
import { getProjectedPostProcessCompletionTimeMs } from './transcriptionEstimates'

const TICK_MS = 100

export const getTranscribingMessage = (code = Settings.transcriptionLanguageCode): string =>
  strings.infoMessageTranscribingText(strings.textToSpeechLanguageDisplayStrings[code] ?? code)

export function showTranscribingDialog(languageCode: string): void {
  updateProgress({
    message: getTranscribingMessage(languageCode),
    value: 0,
    estimatedFinish: null,
    canCancel: true,
    isVisible: true,
  })
}

/**
 * No aligner tells how far it is, so the bar follows the clock. Behind a transcription it fills what that has left, in
 * the time that was promised then. The returned function stops it, at 100.
 */
export function startPostProcessingProgressTimer(lengthInSeconds: Seconds, languageCode: string): () => void {
  const start = Date.now()
  const factors = getAudioDurationToProcessingDurationFactors(languageCode)
  const { value: begun, estimatedFinish } = getUiOptionsState().progressState.modal
  const done = begun ?? 0
  const isPromised = done > 0 && estimatedFinish !== null && estimatedFinish > start
  const end = isPromised
    ? estimatedFinish
    : start + getProjectedPostProcessCompletionTimeMs(lengthInSeconds * 1000, factors)
  const timer = setInterval(() => {
    const share = calculatePercentageToEndTime(start, end) / 100
    updateProgressState({ value: done + share * (100 - done) })
  }, TICK_MS)
  return () => {
    clearInterval(timer)
    updateProgressState({ value: 100 })
  }
}

/** Milliseconds since 1970. It advances once a second. */
function calculatePercentageToEndTime(start: number, end: number): number {
  const now = Math.floor(Date.now() / 1000) * 1000
  return end > start ? clamp((100 * (now - start)) / (end - start), 0, 100) : 100
}
