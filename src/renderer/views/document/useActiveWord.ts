import { useCallback } from 'react'
import type { ProjectEditor } from '../../editor/ProjectEditor'
import { getUiOptionsState, setActiveWord, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { useFrames } from '../controls/useFrames'

/** Keeps the active word on the one under the playhead. In scripting mode it is the cursor's, and is left alone. */
export function useActiveWord(editor: ProjectEditor, getSeconds: () => number): void {
  const isMoving = useUiOptionsStore(state => state.isPlaying || state.recordingState === 'started')
  const follow = useCallback(() => {
    const { activeWord, scriptingMode } = getUiOptionsState()
    if (scriptingMode) return
    const word = editor.transcript.findWordAtTime(getSeconds()) ?? null
    if (word !== activeWord) setActiveWord(word)
  }, [editor, getSeconds])
  // Every seek and every edit is followed by this command.
  useFrames(follow, isMoving, 'refreshCommandStates')
}
