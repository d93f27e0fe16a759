import { useState } from 'react'
import type { Seconds } from '../../../../engine/times'
import { useProjectEditor } from '../../../editor/useProjectStore'
import { localCommandSender, sendLocalCommand } from '../../../foundation/commands/commandBus'
import { isCommandEnabled } from '../../../foundation/commands/commandStates'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import { lineMargin } from '../../../model/transcript/lines/LineBreaker'
import { lineHeight } from '../../../model/transcript/lines/SectionGeometry'
import type { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { strings } from '../../../resources/strings'
import { useCommandEnabledStates } from '../../../stores/useCommandEnabledStates'
import { SimpleButton } from '../../../stylekit/SimpleButton'
import { EmptyScriptBubble } from '../../scenes/EmptyScriptBubble'
import { ImportGlyph, MicrophoneGlyph } from '../../scenes/emptySceneGlyphs'
import { UndeleteMarker } from '../words/UndeleteMarker'
import styles from './prompts.module.css'

const texts = strings.emptyProject

interface EmptySceneProps {
  width: number
  /** Where its script begins; none in a project without scenes. */
  place: TranscriptItem | undefined
  startSeconds: Seconds
  isAllDeleted: boolean
}

/** A scene that holds nothing yet, with the ways to fill it. */
export function EmptyScene({ width, place, startSeconds, isAllDeleted }: EmptySceneProps) {
  const { editing } = useProjectEditor()
  const isDisabled = !useButtonsAreEnabled()
  const write = () => {
    if (!isCommandEnabled('toggleScriptingMode')) return
    // A press of the mouse has selected it, a key hasn't.
    if (place)
      editing.selectRegion('none', [place.start.editTime, place.end.editTime], 'seekIfNotWithinRegion')
    sendLocalCommand('toggleScriptingMode')
  }
  return (
    <div className={classNames.scriptSection}>
      <EmptyScriptBubble
        width={width}
        onClick={write}
        marker={isAllDeleted && <UndeleteMarker left={lineMargin} height={lineHeight} editTime={0} />}
      >
        <div className={`${styles.waysToFill} ${classNames.eventHandlingBoundary}`}>
          <SimpleButton
            buttonType="dark"
            isDisabled={isDisabled}
            onClick={localCommandSender('record', startSeconds)}
          >
            <MicrophoneGlyph />
            {texts.recordButtonText}
          </SimpleButton>
          <SimpleButton
            buttonType="dark"
            isDisabled={isDisabled}
            onClick={localCommandSender('importFileForScene', startSeconds)}
          >
            <ImportGlyph />
            {texts.importButtonText}
          </SimpleButton>
        </div>
      </EmptyScriptBubble>
    </div>
  )
}

/** The buttons stay on through one change that leaves one of their commands enabled, or they would blink with each Play. */
function useButtonsAreEnabled(): boolean {
  const record = useCommandEnabledStates(state => state.commandEnabledStates.record === 'enabled')
  const importFile = useCommandEnabledStates(
    state => state.commandEnabledStates.importFileForScene === 'enabled',
  )
  const [seen, setSeen] = useState({ record, importFile, wereBoth: false })
  if (record !== seen.record || importFile !== seen.importFile) {
    setSeen({ record, importFile, wereBoth: seen.record && seen.importFile })
  }
  return seen.wereBoth ? record || importFile : record && importFile
}
