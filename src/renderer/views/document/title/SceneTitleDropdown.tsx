import { useState } from 'react'
import { DropdownList, type DropdownOption } from '../../../chrome/controls/dropdown/Dropdown'
import { useProject } from '../../../editor/useProjectStore'
import { sendCommand } from '../../../foundation/commands/commandBus'
import { classNames } from '../../../foundation/screen/interfaceConstants'
import type { ScriptSection } from '../../../model/transcript/sections/ScriptSection'
import { accessibilityStrings } from '../../../resources/accessibility'
import { strings } from '../../../resources/strings'
import { useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { ButtonElement } from '../../../stylekit/ButtonElement'
import styles from './SceneTitle.module.css'

interface SceneTitleDropdownProps {
  sceneNumber: number
  section: ScriptSection
  onRenameScene: () => void
}

const texts = strings.scenes.sceneControls

/** The scene's number, which opens what can be done with the scene. */
export function SceneTitleDropdown({ sceneNumber, section, onRenameScene }: SceneTitleDropdownProps) {
  const { sectionsModel } = useProject().transcriptModel
  const [isOpen, setIsOpen] = useState(false)
  const isRecording = useUiOptionsStore(state => state.recordingState !== 'stopped')
  const { startTime, paragraphs } = section
  const actions: Record<string, (() => unknown) | undefined> = {
    renameScene: onRenameScene,
    addSceneBefore: () => sendCommand('addSceneBeforeIndex', sceneNumber - 1),
    addSceneAfter: () => sendCommand('addSceneAfterIndex', sceneNumber - 1),
    exportScene: () => sendCommand('exportScene', startTime),
    deleteScene: () => sendCommand('deleteScene', startTime, sectionsModel.getSectionEndTime(startTime)),
  }
  const name = accessibilityStrings.document.sceneMenu(sceneNumber)
  const hasContent = paragraphs.some(words => words.some(item => !item.isPlaceholder))

  return (
    <div className={`${styles.menu} ${classNames.eventHandlingBoundary}`}>
      <DropdownList
        options={getOptions(hasContent, isRecording)}
        onChange={id => actions[id]?.()}
        onSelectShouldClose={id => !id.endsWith('Header')}
        onIsOpenChange={setIsOpen}
        optionsAreSelectable={false}
        alignment="top-left"
        topGap={24}
        openWidth={150}
        flyoutWidth={175}
        aria-label={name}
        buttonElement={
          <ButtonElement
            buttonType="dark"
            className={`${styles.number} ${classNames.sectionTitleInput}`}
            aria-label={name}
            aria-haspopup="listbox"
            aria-expanded={isOpen}
            onClick={({ currentTarget }) => currentTarget.scrollIntoView({ block: 'nearest' })}
          >
            {sceneNumber}
            <svg width={8} height={5} aria-hidden={true}>
              <path d="M.5.5h7L4 4.5Z" fill="currentColor" />
            </svg>
          </ButtonElement>
        }
      />
    </div>
  )
}

const getOptions = (hasContent: boolean, isRecording: boolean): DropdownOption[] => [
  { id: 'renameScene', label: texts.renameScene },
  {
    id: 'addSceneHeader',
    label: texts.addScene,
    disabled: isRecording,
    subOptions: [
      { id: 'addSceneBefore', label: texts.addSceneBefore },
      { id: 'addSceneAfter', label: texts.addSceneAfter },
    ],
  },
  { id: 'exportScene', label: texts.exportScene, isSectionStart: true, disabled: !hasContent },
  { id: 'deleteScene', label: texts.deleteScene, disabled: isRecording },
]
