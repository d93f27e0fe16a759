import { memo } from 'react'
import { CommandButton } from '../../chrome/controls/CommandButton'
import { classNames } from '../../foundation/screen/interfaceConstants'
import { strings } from '../../resources/strings'
import styles from './SceneBar.module.css'
import { SceneBarPanel } from './SceneBarPanel'
import { SplitGlyph } from './sceneGlyphs'

const texts = strings.scenes.sceneBar

/** The scenes as a row of tiles, below the script in the place of the waveform. */
export const SceneBarContainer = memo(function SceneBarContainer() {
  return (
    <div className={`${styles.container} ${classNames.eventHandlingBoundary}`}>
      <SceneBarHeader />
      <SceneBarPanel />
    </div>
  )
})

const SceneBarHeader = () => (
  <div className={styles.header}>
    <CommandButton command="splitSceneAtPlayhead" buttonType="dark">
      <SplitGlyph />
      {texts.splitScene}
    </CommandButton>
    {texts.headerLabel}
  </div>
)
