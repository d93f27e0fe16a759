import { useCallback } from 'react'
import type { Seconds } from '../../../engine/times'
import type { ProjectEditor } from '../../editor/ProjectEditor'
import { findFirstIndex } from '../../model/transcript/findFirstIndex'
import type { Transcript } from '../../model/transcript/Transcript'
import { getUiOptionsState, setActiveWord, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { useFrames } from '../controls/useFrames'

/** Keeps the active word on the one under the playhead. In scripting mode it is the cursor's, and is left alone. */
export function useActiveWord(editor: ProjectEditor, getSeconds: () => Seconds): void {
  const isMoving = useUiOptionsStore(state => state.isPlaying || state.recordingState === 'started')
  const follow = useCallback(() => {
    const { activeWord, scriptingMode } = getUiOptionsState()
    if (scriptingMode) return
    const word = findWordAt(editor.transcript, getSeconds())
    if (word !== activeWord) setActiveWord(word)
  }, [editor, getSeconds])
  // Every seek and every edit is followed by this command.
  useFrames(follow, isMoving, 'refreshCommandStates')
}

/** From the end on, the last one. This runs in every frame, so it halves the list. */
function findWordAt({ items, last }: Transcript, seconds: Seconds) {
  const word = items[findFirstIndex(items, ({ end }) => end.userTime > seconds)] ?? last
  return word && word.start.userTime <= seconds ? word : null
}
