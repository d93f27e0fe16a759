import { useState } from 'react'
import { DropdownList } from '../../../chrome/controls/dropdown/Dropdown'
import { MenuTriangleGlyph } from '../../../chrome/pictures/transportPictures'
import { lookForDevices } from '../../../foundation/media/lookForDevices'
import { accessibilityStrings } from '../../../resources/accessibility'
import { useCommandEnabledStates } from '../../../stores/useCommandEnabledStates'
import { useFeatureSwitchStore } from '../../../stores/useFeatureSwitchStore'
import { useSettingsStore } from '../../../stores/useSettingsStore'
import { SimpleButton } from '../../../stylekit/SimpleButton'
import { MicIcon } from '../recordingGlyphs'
import { chooseOption, createDropdownOptions } from './createDropdownOptions'
import styles from './HorizontalVolumeMeter.module.css'

const name = accessibilityStrings.audioDevices.inputOutputSettings

export function VolumeMeterOptionsDropdown() {
  const settings = useSettingsStore()
  const commands = useCommandEnabledStates(state => state.commandEnabledStates)
  const hasOutputs = useFeatureSwitchStore(switches => switches.changeOutputDevices)
  const [isOpen, setIsOpen] = useState(false)
  return (
    <DropdownList
      options={createDropdownOptions(settings, commands, hasOutputs)}
      alignment="bottom-right"
      topGap={-32}
      openWidth={240}
      maxHeight="95vh"
      aria-label={name}
      buttonElement={
        <SimpleButton
          className={styles.options}
          aria-label={name}
          aria-haspopup="listbox"
          aria-expanded={isOpen}
        >
          <MicIcon color="white" />
          <MenuTriangleGlyph />
        </SimpleButton>
      }
      onIsOpenChange={isOpen => {
        setIsOpen(isOpen)
        if (isOpen) lookForDevices()
      }}
      onChange={chooseOption}
    />
  )
}
