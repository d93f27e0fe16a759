import { useRef } from 'react'
import { DropdownList } from '../../chrome/controls/dropdown/Dropdown'
import type { Press } from '../../chrome/controls/useClickOutsideHandler'
import { useOpenLayer } from '../../chrome/controls/useOpenLayer'
import { getKeyStrings } from '../../chrome/shortcuts/keyBinder'
import { takeUnlessForControl } from '../../chrome/shortcuts/openLayers'
import { useProjectEditor } from '../../editor/useProjectStore'
import { mainCommands } from '../../foundation/commands/commandTable'
import { lookForDevices } from '../../foundation/media/lookForDevices'
import { elementHasParentWithClass } from '../../foundation/screen/elements'
import { classNames, zIndex } from '../../foundation/screen/interfaceConstants'
import { chooseMicrophone } from '../../foundation/settings/chooseMicrophone'
import { accessibilityStrings } from '../../resources/accessibility'
import { strings } from '../../resources/strings'
import { useCommandEnabledStates } from '../../stores/useCommandEnabledStates'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { setIsRecordingFlyoutOpen } from '../../stores/useUiOptionsStore'
import { ButtonElement } from '../../stylekit/ButtonElement'
import { createInputOptions } from './meter/createDropdownOptions'
import { VUMeter } from './meter/VUMeter'
import styles from './RecordingFlyout.module.css'
import { CancelRecordingGlyph, InsertRecordingGlyph, MicIcon, RecordAtEndGlyph } from './recordingGlyphs'
import { startRecordingAndCloseRecordingFlyout } from './startRecording'

const names = accessibilityStrings.recording
const close = () => setIsRecordingFlyoutOpen(false)

/** A scene's record button is there only while the flyout is open, and has to get its click. */
function closeUnlessRecording({ target }: Press): void {
  if (!(target instanceof Element && elementHasParentWithClass(target, classNames.recordCreateButton)))
    close()
}

/** The choice of microphone, its level, and where to record. */
export function RecordingFlyout() {
  const editor = useProjectEditor()
  const inputDevices = useSettingsStore(state => state.inputDevices)
  const inputDeviceId = useSettingsStore(state => state.inputDeviceId)
  const commands = useCommandEnabledStates(state => state.commandEnabledStates)
  const flyout = useRef<HTMLDivElement>(null)
  const recordAtPlayhead = () =>
    startRecordingAndCloseRecordingFlyout(
      Math.min(editor.playback.getPlaybackTime(), editor.project.duration),
    )
  useOpenLayer(flyout, closeUnlessRecording, true, event => {
    // The scenes' record buttons offer this key while the flyout is open.
    if (!getKeyStrings(event).some(key => mainCommands.toggleRecording.keys?.includes(key)))
      return takeUnlessForControl(event)
    if (!event.repeat && commands.record === 'enabled') recordAtPlayhead()
    return true
  })
  const recordButton = {
    buttonType: 'red',
    className: styles.record,
    disabled: commands.record !== 'enabled',
  }

  return (
    <div
      ref={flyout}
      className={styles.flyout}
      style={{ zIndex: zIndex.createFlyout }}
      role="dialog"
      aria-label={names.recordingOptions}
    >
      <div className={styles.panel}>
        <div className={styles.microphone}>
          <MicIcon color="red" />
          <span className={styles.label}>{strings.micLabel}</span>
          <DropdownList
            options={createInputOptions({ inputDevices, inputDeviceId }, commands)}
            buttonType="light"
            alignment="bottom-left"
            width={122}
            openWidth={240}
            aria-label={names.selectMicrophone}
            onIsOpenChange={lookForDevices}
            onChange={chooseMicrophone}
          />
        </div>
        {/* biome-ignore lint/a11y/useSemanticElements: no form holds them. */}
        <div className={styles.meters} role="group" aria-label={names.inputLevelMeters}>
          {[names.leftChannelLevel, names.rightChannelLevel].map(name => (
            <VUMeter key={name} levels={editor.microphone} aria-label={name} />
          ))}
        </div>
        <ButtonElement
          {...recordButton}
          aria-label={names.insertAtCurrentPosition}
          onClick={recordAtPlayhead}
        >
          <InsertRecordingGlyph />
          {strings.insertRecording}
        </ButtonElement>
        <ButtonElement
          {...recordButton}
          aria-label={names.recordAtEnd}
          onClick={() => startRecordingAndCloseRecordingFlyout(editor.project.duration)}
        >
          <RecordAtEndGlyph />
          {strings.recordAtEnd}
        </ButtonElement>
      </div>
      {/* It takes the place of the button that had the keyboard. */}
      <ButtonElement className={styles.cancel} aria-label={strings.cancel} autoFocus={true} onClick={close}>
        <CancelRecordingGlyph />
      </ButtonElement>
    </div>
  )
}
