import { type CliProgress, formatCliProgress } from '../../../cli/progressLine'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'
import {
  getShownProgress,
  progressTypes,
  type UiOptionsState,
  useUiOptionsStore,
} from '../../stores/useUiOptionsStore'
import { getTranscribingMessage } from '../../transcription/transcriptionProgress'

/** What the window shows of the work that runs, or would show. */
function getCliProgressUpdate(state: UiOptionsState): CliProgress | undefined {
  const { updateWidgetState, progressState, transcriptionState } = state
  const { show, updateType } = updateWidgetState
  if (show && updateType === 'alignerUpdate')
    return { type: 'aligner-download', percent: progressState.inputDialog.value }
  // A model is downloaded for something that was asked for in the window.
  if (show && updateType === 'appUpdate') return { type: 'app-update', percent: null }
  const visible = progressTypes
    .map(type => (type === 'modal' ? getShownProgress(state) : progressState[type]))
    .find(({ isVisible }) => isVisible)
  if (visible) return { type: 'loading', percent: visible.value, message: visible.message ?? undefined }

  if (transcriptionState !== 'importing' && transcriptionState !== 'reprocessing') return undefined
  const transcribes = transcriptionState === 'reprocessing' || Settings.transcribeOnImport
  const message = transcribes ? getTranscribingMessage() : strings.importingFile
  return { type: 'loading', percent: progressState.modal.value, message }
}

/** Reports every change of the progress line, until the result is called. */
export function createCliProgressReporter(onProgress: (progress?: CliProgress) => void): () => void {
  let lastLine: string | undefined
  const evaluate = (state: UiOptionsState) => {
    const progress = getCliProgressUpdate(state)
    const line = progress && formatCliProgress(progress)
    if (line === lastLine) return
    lastLine = line
    onProgress(progress)
  }
  evaluate(useUiOptionsStore.getState())
  return useUiOptionsStore.subscribe(evaluate)
}
