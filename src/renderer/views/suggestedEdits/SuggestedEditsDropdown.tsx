/*
 * Turns the counts of filler words and pauses into a button and a menu of bulk edits. The counts
 * and the enabled states of the commands come from two hooks and together give the rows; a chosen
 * row's id goes out unchanged as a local command, so nothing is edited here. The button shows the
 * total of filler words, while pauses are counted only inside the menu.
 */
import { memo, useMemo } from 'react'
import { DropdownList, type DropdownOption } from '../../chrome/controls/dropdown/Dropdown'
import { withHelp } from '../../chrome/help/HelpPopover'
import { MenuTriangleGlyph } from '../../chrome/pictures/transportPictures'
import { type SuggestedEditCounts, useSuggestedEditCounts } from '../../editor/edits/useSuggestedEditCounts'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import type { CommandStates } from '../../foundation/commands/commandStates'
import type { MainCommandName } from '../../foundation/commands/commandTable'
import { strings } from '../../resources/strings'
import { useCommandEnabledStates } from '../../stores/useCommandEnabledStates'
import { Edit16x16Glyph } from '../../stylekit/glyphs'
import { SimpleButton } from '../../stylekit/SimpleButton'
import styles from './suggestedEdits.module.css'

const texts = strings.suggestedEdits
const ButtonWithHelp = withHelp('suggestedEdits', SimpleButton)

/** Tells how many filler words there are, and offers to clean up all of them, and all pauses. */
export const SuggestedEditsDropdown = memo(function SuggestedEditsDropdown() {
  const counts = useSuggestedEditCounts()
  const states = useCommandEnabledStates(state => state.commandEnabledStates)
  // The rows depend on nothing else but fixed texts. A further input has to join this list, or the
  // rows go stale.
  const options = useMemo(() => createOptionsRefactored(states, counts), [states, counts])
  // Pauses don't light up the button: with 0 filler words and 8 pauses it shows a bare 0 without
  // the highlight.
  const count = counts.totalFillerWords
  return (
    <DropdownList
      options={options}
      optionsAreSelectable={false}
      alignment="top-left"
      topGap={38}
      openWidth={260}
      closeBeforeChange={true}
      aria-label={texts.label(2)}
      onChange={sendCommandForOption}
      buttonElement={
        <ButtonWithHelp
          buttonType="dark"
          className={`${styles.button} ${count > 0 ? styles.fillerWord : ''}`}
          aria-label={`${count} ${texts.label(count === 1 ? 1 : 2)}`}
          aria-haspopup="listbox"
        >
          <Edit16x16Glyph />
          {count > 0 ? `${count} ${texts.label(count)}` : count}
          <MenuTriangleGlyph />
        </ButtonWithHelp>
      }
    />
  )
})

/** Every row that can be chosen has its command for an id. */
const sendCommandForOption = (id: string) => sendLocalCommand(id as MainCommandName)

function createOptionsRefactored(states: CommandStates, counts: SuggestedEditCounts): DropdownOption[] {
  const labels = texts.fillerWords
  // A row needs both an enabled command and something to work on. With 3 filler words of which
  // none is left to silence, the silencing row is disabled and has no badge, while the deleting
  // row shows 3.
  const row = (
    id: MainCommandName,
    label: string,
    count: number,
    colorCode?: 'filler-word',
  ): DropdownOption => ({
    id,
    label,
    colorCode,
    disabled: states[id] !== 'enabled' || count === 0,
    badgeText: count || undefined,
  })
  // The header ids are no commands. The settings row skips the helper, as it has no count that
  // could disable it.
  return [
    { id: 'silenceHeader', label: strings.edit.silenceSelectionContext, headerStyle: 'plain' },
    row('silenceFillerWords', labels.silenceFillerWordsLabel, counts.nonSilentFillerWords, 'filler-word'),
    row('silencePauses', labels.silencePausesLabel, counts.nonSilentPauses),
    { id: 'deleteHeader', label: strings.edit.deleteSelectionContext, headerStyle: 'plain' },
    row('deleteFillerWords', labels.deleteFillerWordsLabel, counts.totalFillerWords, 'filler-word'),
    row('promptShortenPauses', labels.shortenPausesLabel, counts.totalPauses),
    {
      id: 'showSettingsModal',
      label: strings.settings.settingsMenuOption,
      isSectionStart: true,
      colorCode: 'new',
    },
  ]
}
