import { type ReactNode, useState } from 'react'
import { HelpWithHoverPopup } from '../../chrome/controls/HelpWithHoverPopup'
import { ScrollingList } from '../../chrome/controls/ScrollingList'
import { StyledRadioButton } from '../../chrome/controls/StyledRadioButton'
import { DarkModalWithBoundary } from '../../chrome/dialogs/DarkModalWithBoundary'
import { DarkTextInput } from '../../chrome/dialogs/DarkTextInput'
import { DialogButton } from '../../chrome/dialogs/DialogButton'
import { useProjectStore } from '../../editor/useProjectStore'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { nonBreakingSpace } from '../../foundation/constants'
import { Settings } from '../../foundation/settings/Settings'
import { strings } from '../../resources/strings'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { SimpleButton } from '../../stylekit/SimpleButton'
import { addToFilter, isShortEnough, limitTypedPhrase } from './repeatFilter'
import styles from './suggestedEdits.module.css'

const texts = strings.settings.fillerWords

/** What counts as a filler word. Each choice takes effect at once. */
export function SettingsModal({ onClose }: { onClose: () => void }) {
  const filter = useRepeatFilter()
  return (
    <DarkModalWithBoundary
      width="24.188rem"
      aria-label={texts.title}
      headerItems={[texts.title]}
      buttons={[<DialogButton key="ok" text={strings.ok} textColor="yellow" onClick={onClose} />]}
      onEnterKey={filter.add}
      onEscapeKey={onClose}
    >
      <div className={styles.modes} role="radiogroup" aria-label={texts.title}>
        <ModeChoice mode="hesitations" label={texts.hesitationsOnly(Settings.transcriptionLanguageCode)} />
        <ModeChoice mode="repeats" label={texts.repeatsOnly}>
          <HelpWithHoverPopup>
            {`${texts.hoverPopupLine1}\n\n`}
            <span className={styles.fillerWord}>{texts.hoverPopupSpan1}</span>
            {`${nonBreakingSpace}${texts.hoverPopupLine2}\n`}
            <span className={styles.fillerWord}>{texts.hoverPopupSpan2}</span>
            {nonBreakingSpace + texts.hoverPopupLine3}
          </HelpWithHoverPopup>
        </ModeChoice>
        <ModeChoice mode="hesitations-repeats" label={texts.both} />
      </div>
      <RepeatFilter {...filter} />
    </DarkModalWithBoundary>
  )
}

interface ModeChoiceProps {
  mode: typeof Settings.fillerWordsMode
  label: string
  children?: ReactNode
}

function ModeChoice({ mode, label, children }: ModeChoiceProps) {
  const isChosen = useSettingsStore(state => state.fillerWordsMode === mode)
  const choose = () => {
    Settings.fillerWordsMode = mode
    sendLocalCommand('refreshCommandStates')
  }
  return (
    <div className={styles.mode}>
      <StyledRadioButton sharedId={mode} isChecked={isChosen} onChange={choose} />
      <label htmlFor={mode}>{label}</label>
      {children}
    </div>
  )
}

function useRepeatFilter() {
  const language = useProjectStore(state => state.projectLanguage)
  const [list, setList] = useState<readonly string[]>(Settings.repeatFilterList)
  const [text, setText] = useState('')
  const change = (newList: readonly string[]) => {
    setList(newList)
    sendLocalCommand('updateRepeatWordsFilter', newList)
  }
  const add = () => {
    if (text === '' || !isShortEnough(text)) return
    change(addToFilter(list, text, language))
    setText('')
  }
  return { list, text, setText, change, add }
}

function RepeatFilter({ list, text, setText, change, add }: ReturnType<typeof useRepeatFilter>) {
  return (
    <>
      <div className={styles.filterHeader}>{texts.filterHeader}</div>
      <div className={styles.filterEntry}>
        <DarkTextInput
          aria-label={texts.filterHeader}
          placeholder={texts.filterPlaceholder}
          value={text}
          onChange={event => setText(limitTypedPhrase(event.currentTarget.value))}
        />
        <SimpleButton
          buttonType="dark"
          tooltip={texts.addButtonTooltip}
          isDisabled={!isShortEnough(text)}
          onClick={add}
        >
          {texts.addButtonLabel}
        </SimpleButton>
      </div>
      <ScrollingList
        options={list.toReversed().map(label => ({ label }))}
        onDelete={index => change(list.toSpliced(index, 1))}
      />
    </>
  )
}
