import { create } from 'zustand'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { debounceToIdleCallback } from '../../foundation/tasks/scheduling'
import type { SuggestedEdits } from '../../model/project/edits/SuggestedEdits'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { useProjectStore } from '../useProjectStore'

/** Whoever types meanwhile mustn't notice. */
const MILLISECONDS_AT_ONCE = 20

export type SuggestedEditCounts = ReturnType<SuggestedEdits['countAll']>

/**
 * How many filler words and pauses the commands would change. To count them takes longer than most edits, so it waits
 * until an edit has been drawn.
 */
export const useSuggestedEditCounts = create<SuggestedEditCounts>(() => ({
  totalFillerWords: 0,
  nonSilentFillerWords: 0,
  totalPauses: 0,
  nonSilentPauses: 0,
}))

useSuggestedEditCounts.subscribe(() => sendLocalCommand('refreshCommandStates'))

function countLater(): void {
  const { project } = useProjectStore.getState()
  if (!project) return
  const listening = project.suggestedEdits.listenToPauses()
  const goOn = () => {
    if (project.isDisposed) return
    const end = performance.now() + MILLISECONDS_AT_ONCE
    while (!listening.next().done) if (performance.now() > end) return whenIdle(goOn)
    const { fillerWordsMode } = useSettingsStore.getState()
    useSuggestedEditCounts.setState(project.suggestedEdits.countAll(fillerWordsMode))
  }
  whenIdle(goOn)
}

const whenIdle = (operation: () => void) => debounceToIdleCallback('suggested-edit-counts', operation)

useProjectStore.subscribe((state, previous) => {
  // The waveform is also drawn anew once all sound has been read in. Only then is the music in a pause known.
  if (state.transcript !== previous.transcript || state.audioDataCache !== previous.audioDataCache)
    countLater()
})
useSettingsStore.subscribe((state, previous) => {
  if (state.fillerWordsMode !== previous.fillerWordsMode) countLater()
})
