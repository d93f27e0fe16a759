import { useCallback, useEffect, useState } from 'react'
import { AppModals } from '../chrome/layout/AppModals'
import { BelowScriptSection } from '../chrome/layout/BelowScriptSection'
import { ScriptPanel } from '../chrome/layout/ScriptPanel'
import { useProjectEditor } from '../editor/useProjectStore'
import { sendCommand } from '../foundation/commands/commandBus'
import styles from './App.module.css'
import { startUp } from './startUp'

export interface AppProps {
  firstOnlineCheck: Promise<void>
}

/** The editor's page: the script, what stands below it, and the dialogs over both. */
export function App({ firstOnlineCheck }: AppProps) {
  const editor = useProjectEditor()
  const [appInitialized, setAppInitialized] = useState(false)
  const { playback, recording } = editor
  const getCursorTime = useCallback(
    () => recording.newestWordTime ?? playback.getPlaybackTime(),
    [recording, playback],
  )
  const getTimerTime = useCallback(
    () => recording.duration ?? playback.getPlaybackTime(),
    [recording, playback],
  )

  useEffect(
    () => startUp(editor, firstOnlineCheck, () => setAppInitialized(true)),
    [editor, firstOnlineCheck],
  )
  // This shows the window, so it waits until there is something in it.
  useEffect(() => {
    if (appInitialized) sendCommand('appReadyToInteract')
  }, [appInitialized])

  if (!appInitialized) return null
  const { onFileDragEnter, onFileDragOver, onFileDrop } = editor.fileCommandHandler
  return (
    <>
      <main
        className={styles.frame}
        onDragEnter={onFileDragEnter}
        onDragOver={onFileDragOver}
        onDrop={onFileDrop}
      >
        <ScriptPanel playbackTimeCallback={getCursorTime} />
        <BelowScriptSection timerCallback={getTimerTime} />
      </main>
      <AppModals />
    </>
  )
}
