/*
 * Collects what a script should be generated from and starts the generation. The outer panel
 * chooses between the form and an offline notice; the form starts from the saved parameters, keeps
 * its choices in local state and takes the operation from its parent. The operation decides which
 * choices are shown and whether the scene's own text can be imported. Generating closes the flyout
 * and hands all choices to `generateScript`, which goes on without the form.
 */
import { memo, useEffect, useId, useState } from 'react'
import { categoryMap, type ScriptGenParams } from '../../../ai/script/getUserPrompt'
import { DropdownList, type DropdownListProps } from '../../../chrome/controls/dropdown/Dropdown'
import { generateScript } from '../../../editor/ai/generateScript'
import { useProjectEditor, useProjectStore } from '../../../editor/useProjectStore'
import { useSigninStore } from '../../../foundation/cloud/signIn/useSigninStore'
import { Settings } from '../../../foundation/settings/Settings'
import sharedStyles from '../../../resources/sharedStyles.module.css'
import { strings } from '../../../resources/strings'
import { ButtonElement } from '../../../stylekit/ButtonElement'
import { listLanguages } from '../../translation/listLanguages'
import type { FlyoutPanelProps } from '../flyoutState'
import { OfflineNotice } from '../parts/FlyoutErrorState'
import { GenerateScriptGlyph } from '../parts/flyoutGlyphs'
import {
  CtaMainButtonText,
  MainButton,
  PanelFooter,
  PanelHeader,
  PanelHeaderTitle,
} from '../parts/panelParts'
import styles from './GenerateScriptPanel.module.css'
import { listOptions, listTypes } from './scriptOptions'

const texts = strings.generateScript
const userPromptMaxCharLength = 100_000
/**
 * The width of each closed list, and of the opened one unless the caller gives another.
 */
const dropDownSettingWidth = 172

interface GenerateScriptPanelProps extends FlyoutPanelProps {
  /** The operation; the flyout keeps it while another tab is shown. */
  currentMode: string
  setMode: (operation: string) => void
}

/** Has a script written from an idea, or a text rewritten or summarized, for one scene. */
export const GenerateScriptPanel = memo(function GenerateScriptPanel(props: GenerateScriptPanelProps) {
  // Taken out of the props so that the effect depends on the setter alone; the props object is a
  // new one on each render.
  const { setBackgroundType } = props
  const isOnline = useSigninStore(state => state.isOnline)
  useEffect(() => setBackgroundType(isOnline ? null : 'empty'), [isOnline, setBackgroundType])
  // Losing the connection unmounts the form and drops its state. When it returns, it starts again
  // from the saved parameters, which include the text typed so far.
  return isOnline ? <ScriptForm {...props} /> : <OfflineNotice />
})

function ScriptForm({ section, closeFlyout, currentMode, setMode }: GenerateScriptPanelProps) {
  const editor = useProjectEditor()
  const projectLanguage = useProjectStore(state => state.projectLanguage)
  // The other scenes would stay in the old language.
  const isLanguageFixed = useProjectStore(state => state.scriptSections.length > 1)
  // Read once, when the form mounts. The spread makes a copy, so a choice made here doesn't change
  // the saved record, and the project's language comes last so that it wins over a saved one.
  const [choices, setChoices] = useState({
    ...Settings.savedScriptGenParams,
    targetLanguageCode: projectLanguage,
  })
  // Passed on to `generateScript`. Typing after an import leaves it set.
  const [haveImportedScript, setHaveImportedScript] = useState(false)
  // Returns a handler for one field, so `choose('style')` can be given to a list directly. The
  // update builds on the earlier state, so two calls in one event don't overwrite each other.
  const choose = (name: keyof ScriptGenParams) => (value: string) =>
    setChoices(earlier => ({ ...earlier, [name]: value }))
  const { keywords } = choices
  const isCreating = currentMode === 'create'
  // Exactly 100,000 characters still pass and 100,001 don't. The length counts UTF-16 units, so
  // most emoji count as two or more. The text isn't cut: the button is disabled and a message
  // appears until it is shorter.
  const isTooLong = keywords.length > userPromptMaxCharLength
  const placeholder = isCreating ? texts.ideaPlaceholder : texts.textPlaceholder

  // `listTypes` puts categories and types in one list, so a category's id can arrive here too. An
  // id that `categoryMap` doesn't have leaves the type as it was.
  const onTypeChange = (id: string) => {
    // Not the heading of a category.
    if (categoryMap.has(id)) choose('type')(id)
  }
  // The state redraws the text box, while the saved record is what a later mount of the form
  // starts from. Both have to be written.
  const onIdeaChange = (text: string) => {
    choose('keywords')(text)
    // In place: a changed setting would travel to the main process with every key.
    Settings.savedScriptGenParams.keywords = text
  }
  // Nothing typed is lost, as the button appears only while the text is empty, the mode isn't
  // `create` and the scene has items. The imported text goes into the state only, not into the
  // saved parameters.
  const importScript = () => {
    choose('keywords')(editor.project.transcriptModel.getTranscriptString(section.flatItems))
    setHaveImportedScript(true)
  }
  const generate = () => {
    closeFlyout()
    // The operation comes last so that the current mode replaces a saved one. Choices that the
    // mode hides are sent as well, such as type and style while summarizing, or the duration
    // outside `create`.
    const params = { ...choices, operation: currentMode }
    // Not awaited, as the flyout is closed already. A scene without a `section` counts as starting
    // at 0.
    void generateScript(editor, {
      params,
      sectionStartTime: section.section?.startTime ?? 0,
      haveImportedScript,
    })
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps keys from the editor's shortcuts.
    <div className={styles.panel} onKeyDown={event => event.stopPropagation()}>
      <PanelHeader>
        <PanelHeaderTitle>{strings.create.generateScriptHeader}</PanelHeaderTitle>
      </PanelHeader>
      <div className={styles.row}>
        <Choice
          label={texts.operationsLabel}
          options={listOptions(texts.operations, currentMode)}
          onChange={setMode}
        />
        {currentMode !== 'summarize' && (
          <>
            <Choice
              label={texts.typeLabel}
              options={listTypes(choices.type)}
              openWidth={236}
              maxHeight="350px"
              onChange={onTypeChange}
            />
            <Choice
              label={texts.stylesLabel}
              options={listOptions(texts.styles, choices.style)}
              onChange={choose('style')}
            />
          </>
        )}
      </div>
      <div className={styles.promptBox}>
        <textarea
          className={sharedStyles.lightScrollbarStyles}
          aria-label={placeholder}
          placeholder={placeholder}
          value={keywords}
          onChange={event => onIdeaChange(event.currentTarget.value)}
        />
        {!isCreating && keywords === '' && section.flatItems.length > 0 && (
          <ButtonElement buttonType="dark" className={styles.importButton} onClick={importScript}>
            {texts.importScriptButton}
          </ButtonElement>
        )}
      </div>
      <div className={styles.row}>
        <Choice
          label={texts.languageLabel}
          options={listLanguages(choices.targetLanguageCode)}
          openWidth={190}
          maxHeight="400px"
          alignment="bottom-left"
          isDisabled={isLanguageFixed}
          onChange={choose('targetLanguageCode')}
        />
        {isCreating && (
          <Choice
            label={texts.durationLabel}
            options={listOptions(texts.durations, choices.duration)}
            alignment="bottom-left"
            onChange={choose('duration')}
          />
        )}
      </div>
      <PanelFooter>
        {isTooLong && (
          <span className={styles.warning} role="alert">
            {texts.errors.promptLengthError}
          </span>
        )}
        <MainButton disabled={keywords === '' || isTooLong} onClick={generate}>
          <GenerateScriptGlyph />
          <CtaMainButtonText>{texts.generateScriptButton}</CtaMainButtonText>
        </MainButton>
      </PanelFooter>
    </div>
  )
}

/**
 * The caller's props are spread last and so replace the defaults: the type list opens 236 wide,
 * the style list 172. The label's id comes from `useId` because several of these stand in the form
 * at once.
 */
function Choice({ label, ...list }: DropdownListProps & { label: string }) {
  const labelId = useId()
  return (
    <div className={styles.choice}>
      <span id={labelId}>{label}</span>
      <DropdownList
        width={dropDownSettingWidth}
        openWidth={dropDownSettingWidth}
        alignment="top-left"
        aria-labelledby={labelId}
        {...list}
      />
    </div>
  )
}
