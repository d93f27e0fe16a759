import { useLayoutEffect, useRef } from 'react'
import { useProject, useProjectStore } from '../../editor/useProjectStore'
import { localCommandSender } from '../../foundation/commands/commandBus'
import { sceneBarPanelHeight } from '../../foundation/screen/interfaceConstants'
import sharedStyles from '../../resources/sharedStyles.module.css'
import { strings } from '../../resources/strings'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import styles from './SceneBar.module.css'
import { SceneBarItem } from './SceneBarItem'
import { PlusGlyph } from './sceneGlyphs'

const texts = strings.scenes

export function SceneBarPanel() {
  const project = useProject()
  const sections = useProjectStore(state => state.scriptSections)
  const language = useProjectStore(state => state.projectLanguage)
  const selectedIndex = useUiOptionsStore(({ activeWord }) =>
    sections.findLastIndex(({ startTime }) => startTime <= (activeWord?.start.editTime ?? 0)),
  )

  const row = useRef<HTMLElement>(null)
  const hasScrolled = useRef(false)
  useLayoutEffect(() => {
    const behavior = hasScrolled.current ? 'smooth' : 'instant'
    row.current?.children[selectedIndex]?.scrollIntoView({ behavior, block: 'nearest', inline: 'center' })
    hasScrolled.current = true
  }, [selectedIndex])

  return (
    <section
      ref={row}
      className={`${styles.row} ${sharedStyles.lightScrollbarStyles}`}
      style={{ height: sceneBarPanelHeight }}
      aria-label={texts.sceneBar.panelContainer.expanded}
    >
      {sections.map((section, index) => (
        <SceneBarItem
          key={section.paragraphs[0]?.[0]?.id ?? `section-fallback-${index}`}
          project={project}
          section={section}
          index={index}
          endTime={sections[index + 1]?.startTime ?? project.durationEditTime}
          title={project.transcriptModel.sectionsModel.getSectionTitle(section.startTime, language)}
          isSelected={index === selectedIndex}
        />
      ))}
      <AddSceneButton tooltip={texts.tooltips.addSceneButton} />
    </section>
  )
}

function AddSceneButton({ tooltip }: { tooltip: string }) {
  const sceneCount = useProjectStore(state => state.scriptSections.length)
  return (
    <button
      type="button"
      className={styles.tile}
      title={tooltip}
      onClick={localCommandSender('addSceneAtIndex', sceneCount)}
    >
      <PlusGlyph />
      {texts.sceneControls.addScene}
    </button>
  )
}
