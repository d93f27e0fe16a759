/*
 * Shows a button that opens a list of languages and starts a translation into the one that is
 * chosen. The project's language marks its own row as selected, and the chosen code goes with the
 * editor to promptTranslateProject, whose result isn't awaited. The list is disabled while the
 * script has no text or a recording isn't stopped.
 */
import { memo } from 'react'
import { DropdownList } from '../../chrome/controls/dropdown/Dropdown'
import { withHelp } from '../../chrome/help/HelpPopover'
import { LineDrawing } from '../../chrome/pictures/LineDrawing'
import { MenuTriangleGlyph } from '../../chrome/pictures/transportPictures'
import { promptTranslateProject } from '../../editor/ai/promptTranslateProject'
import { useProjectEditor, useProjectStore } from '../../editor/useProjectStore'
import { strings } from '../../resources/strings'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { SimpleButton } from '../../stylekit/SimpleButton'
import { listLanguages } from './listLanguages'
import styles from './TranslateDropdown.module.css'

const texts = strings.translation
const ButtonWithHelp = withHelp('translateButton', SimpleButton)

/** Offers the languages into which the whole script can be translated. */
export const TranslateDropdown = memo(function TranslateDropdown() {
  const editor = useProjectEditor()
  const language = useProjectStore(state => state.projectLanguage)
  // Reduced to a boolean, the selected value stays the same while the count goes from 5 to 6, and
  // changes only when the text becomes empty or gets its first character.
  const hasText = useProjectStore(state => state.displayedTextCharacterCount > 0)
  // Any state but 'stopped' counts, not just a recording that has started.
  const isRecording = useUiOptionsStore(state => state.recordingState !== 'stopped')
  const isDisabled = !hasText || isRecording
  return (
    <DropdownList
      options={listLanguages(language)}
      alignment="top-left"
      topGap={42}
      openWidth={190}
      closeBeforeChange={true}
      isDisabled={isDisabled}
      tooltip={texts.translateTooltip}
      aria-label={texts.translateButton}
      onChange={code => void promptTranslateProject(editor, code)}
      buttonElement={
        <ButtonWithHelp buttonType="dark" className={styles.button} aria-haspopup="listbox">
          <TranslateGlyph />
          {texts.translateButton}
          <MenuTriangleGlyph />
        </ButtonWithHelp>
      }
    />
  )
})

const TranslateGlyph = () => (
  <LineDrawing
    width={18}
    height={18}
    strokeWidth={1.4}
    path="M1.5 3.5h8M5.5 1.8v1.7M8 3.5C7.4 6.6 5.2 9.2 2 10.5M3.4 5.8c.9 1.9 2.4 3.3 4.4 4.2M9 16.2l3.7-9 3.8 9M10.3 13.4h4.9"
  />
)
