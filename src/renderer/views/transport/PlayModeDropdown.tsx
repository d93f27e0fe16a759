/*
 * Pairs a toggle button with a menu for choosing what playback does at the end of a selection.
 * Both go through togglePlayMode, which writes the setting; the component reads the mode from the
 * settings store and remembers the last one that wasn't 'default'. That memory is what the button
 * switches on again, and it decides the glyph and the tooltip.
 */
import { memo, useState } from 'react'
import { DropdownList, type DropdownOption } from '../../chrome/controls/dropdown/Dropdown'
import { withHelp } from '../../chrome/help/HelpPopover'
import { LoopGlyph, MenuTriangleGlyph, PlayAndStopGlyph } from '../../chrome/pictures/transportPictures'
import { formatHotKey } from '../../foundation/commands/hotkeys'
import { Settings } from '../../foundation/settings/Settings'
import { accessibilityStrings } from '../../resources/accessibility'
import { strings } from '../../resources/strings'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { SimpleButton } from '../../stylekit/SimpleButton'
import styles from './PlayModeDropdown.module.css'

type PlayMode = typeof Settings.playMode
type ActiveMode = Exclude<PlayMode, 'default'>

const texts = strings.playModes
const names = accessibilityStrings.playMode
/**
 * The ids are values of the setting itself, since a chosen id is cast to a mode and stored.
 */
const modes = [
  { id: 'loopSelection', label: texts.loopSelection, hotkey: formatHotKey('mod+L') },
  { id: 'stopAtSelectionEnd', label: texts.stopPlaybackAtSelection, hotkey: formatHotKey('mod+/') },
]

const playModeDropdownOptions = (playMode: PlayMode): DropdownOption[] => [
  { id: 'playModeHeader', label: texts.playMode, headerStyle: 'plain' },
  ...modes.map(mode => ({ ...mode, isSelected: mode.id === playMode })),
]

/**
 * A mode that is already on goes back to 'default', so choosing the marked row of the menu
 * switches it off. Choosing the other row goes straight to that mode.
 */
function togglePlayMode(mode: ActiveMode): void {
  Settings.playMode = Settings.playMode === mode ? 'default' : mode
}

const ButtonWithHelp = withHelp('playbackMode', SimpleButton)

/** What happens at the end of a selection: a switch for the mode that was last on, and a menu of both. */
export const PlayModeDropdown = memo(function PlayModeDropdown({ isDisabled }: { isDisabled: boolean }) {
  const playMode = useSettingsStore(state => state.playMode)
  const [isOpen, setIsOpen] = useState(false)
  const [lastActiveMode, setLastActiveMode] = useState<ActiveMode>('loopSelection')
  const isActive = playMode !== 'default'
  // Set while rendering, so that React renders again at once with the new glyph; the comparison
  // ends this after one round. When 'stopAtSelectionEnd' is switched off, playMode is 'default'
  // but the memory stays, so the next click turns the same mode on.
  if (isActive && playMode !== lastActiveMode) setLastActiveMode(playMode)

  return (
    <div className={`${styles.control} ${isActive ? styles.active : ''}`}>
      <ButtonWithHelp
        isDisabled={isDisabled}
        tooltip={modes.find(({ id }) => id === lastActiveMode)?.label}
        aria-label={names.toggleButton(playMode)}
        aria-pressed={isActive}
        onClick={() => togglePlayMode(lastActiveMode)}
      >
        {lastActiveMode === 'loopSelection' ? <LoopGlyph /> : <PlayAndStopGlyph />}
      </ButtonWithHelp>
      <DropdownList
        options={playModeDropdownOptions(playMode)}
        alignment="bottom-left"
        topGap={-40}
        openWidth={270}
        isDisabled={isDisabled}
        aria-label={names.dropdownMenu}
        buttonElement={
          <SimpleButton aria-label={names.dropdownMenu} aria-haspopup="listbox" aria-expanded={isOpen}>
            <MenuTriangleGlyph />
          </SimpleButton>
        }
        onIsOpenChange={setIsOpen}
        onChange={id => togglePlayMode(id as ActiveMode)}
      />
    </div>
  )
})
