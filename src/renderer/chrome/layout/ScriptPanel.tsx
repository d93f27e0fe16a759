import { memo } from 'react'
import { useProjectStore } from '../../editor/useProjectStore'
import { type UiOptionsState, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { ScriptFormatter, type ScriptFormatterProps } from '../../views/document/ScriptFormatter'
import { PropertiesPanel } from '../../views/effects/PropertiesPanel'
import { EmptyScriptPanelContents } from './empty/EmptyScriptPanelContents'
import { Header } from './Header'
import { PreviewPanel } from './preview/PreviewPanel'
import styles from './ScriptPanel.module.css'

/** The upper part of the window: the header, the project's picture, and the script in all the room that is left. */
export const ScriptPanel = memo(function ScriptPanel({ playbackTimeCallback }: ScriptFormatterProps) {
  const projectIsEmpty = useProjectStore(state => state.projectIsEmpty)
  const isIdle = useUiOptionsStore(isNothingOnItsWay)
  return (
    <div className={styles.panel}>
      <Header />
      <PreviewPanel />
      <div className={styles.scriptArea}>
        {projectIsEmpty && isIdle ? (
          <EmptyScriptPanelContents />
        ) : (
          <ScriptFormatter playbackTimeCallback={playbackTimeCallback} />
        )}
        <PropertiesPanel isDockedLocation={true} />
      </div>
    </div>
  )
})

/** No words are being typed, spoken or recognised. During the countdown before a recording none are yet. */
function isNothingOnItsWay({ scriptingMode, recordingState, transcriptionState }: UiOptionsState): boolean {
  const isBeforeRecording = recordingState === 'starting' || recordingState === 'countingDownToStart'
  return !scriptingMode && (transcriptionState === 'stopped' || isBeforeRecording)
}
