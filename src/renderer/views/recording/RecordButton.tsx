import { memo } from 'react'
import { HelpPopover } from '../../chrome/help/HelpPopover'
import { localCommandSender } from '../../foundation/commands/commandBus'
import { getToolTip } from '../../foundation/commands/commandTable'
import { classNames } from '../../foundation/screen/interfaceConstants'
import { accessibilityStrings } from '../../resources/accessibility'
import { useCommandEnabledStates } from '../../stores/useCommandEnabledStates'
import { setIsRecordingFlyoutOpen, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { SimpleButton } from '../../stylekit/SimpleButton'
import transportStyles from '../transport/transportButtons.module.css'
import styles from './RecordButton.module.css'
import { RecordingFlyout } from './RecordingFlyout'
import { RecordGlyph, StopGlyph } from './recordingGlyphs'

const names = accessibilityStrings.recording
const className = `${transportStyles.button} ${classNames.testClasses.controlPanelButtons.recordButton}`

/** Opens the flyout from which a recording starts, and stops one that runs. */
export const RecordButton = memo(function RecordButton() {
  const isRunning = useUiOptionsStore(state => ['started', 'stopping'].includes(state.recordingState))
  const isOpen = useUiOptionsStore(state => state.isRecordingFlyoutOpen)
  const command = isRunning ? 'stopRecording' : 'record'
  const isEnabled = useCommandEnabledStates(state => state.commandEnabledStates[command] === 'enabled')
  const button = {
    className,
    centerContent: true,
    isDisabled: !isEnabled,
    tooltip: getToolTip(command, 'toggleRecording'),
  }
  return (
    <div className={styles.place}>
      {isRunning ? (
        <SimpleButton {...button} aria-label={names.stopRecording} onClick={localCommandSender(command)}>
          <StopGlyph />
        </SimpleButton>
      ) : isOpen ? (
        <RecordingFlyout />
      ) : (
        <HelpPopover location="recordButton">
          <SimpleButton
            {...button}
            aria-label={names.startRecording}
            aria-haspopup="dialog"
            aria-expanded={false}
            onClick={() => setIsRecordingFlyoutOpen(true)}
          >
            <RecordGlyph />
          </SimpleButton>
        </HelpPopover>
      )}
    </div>
  )
})
