import { type CliProgress, formatCliProgress } from '../../../cli/progressLine'
import { minuteInMilliseconds } from '../../foundation/constants'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'
import { progressTypes, type UiOptionsState, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { getTranscribingMessage } from '../../transcription/transcriptionProgress'

/** What the window shows of the work that runs, or would show. */
export function getCliProgressUpdate(state: UiOptionsState): CliProgress | null {
  const { updateWidgetState, progressState, transcriptionState } = state
  if (updateWidgetState.show) {
    return updateWidgetState.updateType === 'alignerUpdate'
      ? { type: 'aligner-download', percent: progressState.inputDialog.value }
      : { type: 'app-update', percent: null }
  }
  const visible = progressTypes.map(type => progressState[type]).find(({ isVisible }) => isVisible)
  if (visible) return { type: 'loading', percent: visible.value, message: visible.message ?? undefined }

  if (transcriptionState !== 'importing' && transcriptionState !== 'reprocessing') return null
  const transcribes = transcriptionState === 'reprocessing' || Settings.transcribeOnImport
  const message = transcribes ? getTranscribingMessage() : strings.importingFile
  return { type: 'loading', percent: progressState.modal.value, message }
}

/**
 * Reports every change of the progress line until the result is called. A tenth of a long recognition may take longer
 * than the client waits for a sign of life, so a smaller step is reported too, once a minute.
 */
export function createCliProgressReporter(onProgress: (progress: CliProgress | null) => void): () => void {
  let last: { line: string | null; percent?: number | null; time: number } = { line: null, time: 0 }
  const evaluate = (state: UiOptionsState) => {
    const progress = getCliProgressUpdate(state)
    const next = {
      line: progress && formatCliProgress(progress),
      percent: progress?.percent,
      time: Date.now(),
    }
    const isSignOfLife = next.percent !== last.percent && next.time - last.time >= minuteInMilliseconds
    if (next.line === last.line && !isSignOfLife) return
    last = next
    onProgress(progress)
  }
  evaluate(useUiOptionsStore.getState())
  return useUiOptionsStore.subscribe(evaluate)
}
