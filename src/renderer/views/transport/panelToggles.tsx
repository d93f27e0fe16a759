/*
 * Provides the buttons that show and hide panels, all built on PanelToggle. Each one names a
 * command and reads from a store whether its panel is shown; a button keeps no pressed state of
 * its own, so it looks pressed only once the store says so. The video preview's command is also
 * handled here, and the properties button brings its floating panel along.
 */
import { memo, type ReactNode, useEffect, useRef } from 'react'
import { CommandButton } from '../../chrome/controls/CommandButton'
import { useClickOutsideHandler } from '../../chrome/controls/useClickOutsideHandler'
import { HelpPopover } from '../../chrome/help/HelpPopover'
import type { HelpLocation } from '../../chrome/help/helpConfig'
import {
  PropertiesGlyph,
  SceneBarButtonImage,
  VideoPreviewImage,
  WaveformGlyph,
} from '../../chrome/pictures/transportPictures'
import { useProjectStore } from '../../editor/useProjectStore'
import { registerHandler, unregisterHandler } from '../../foundation/commands/commandBus'
import type { MainCommandName } from '../../foundation/commands/commandTable'
import { classNames } from '../../foundation/screen/interfaceConstants'
import { Settings } from '../../foundation/settings/Settings'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { setShowPropertiesPanel, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { useWindowDimensions } from '../../stores/useWindowDimensions'
import { PropertiesPanel } from '../effects/PropertiesPanel'
import styles from './panelToggles.module.css'

/** The two panels that take turns above the control panel. */
export const PanelsButtonContainer = memo(function PanelsButtonContainer() {
  return (
    <div className={styles.group}>
      <SceneBarButton />
      <div className={styles.separator} />
      <WaveformButton />
    </div>
  )
})

function SceneBarButton() {
  const isShown = useWindowDimensions(state => state.showSceneBar)
  return (
    <PanelToggle command="toggleSceneBar" help="sceneBar" isShown={isShown}>
      <SceneBarButtonImage />
    </PanelToggle>
  )
}

function WaveformButton() {
  const isShown = useWindowDimensions(state => state.showWaveformEditor)
  return (
    <PanelToggle
      command="toggleWaveform"
      help="waveformToggle"
      isShown={isShown}
      testClass={classNames.testClasses.waveformPanel.toggleButton}
    >
      <WaveformGlyph />
    </PanelToggle>
  )
}

export const VideoPreviewButton = memo(function VideoPreviewButton() {
  const isShown = useIsVideoPreviewShown()
  // This handler is registered only while the button is mounted. It reads the setting anew at each
  // call, so the empty dependency list leaves nothing stale in it, and the cleanup hands back what
  // registerHandler returned.
  useEffect(() => {
    const handler = registerHandler('toggleVideoPreview', () => {
      Settings.showVideoPreview = !Settings.showVideoPreview
    })
    return () => unregisterHandler('toggleVideoPreview', handler)
  }, [])
  return (
    <div className={styles.group}>
      <PanelToggle command="toggleVideoPreview" help="toggleVideoPreview" isShown={isShown}>
        <VideoPreviewImage />
      </PanelToggle>
    </div>
  )
})

/** With the panel that floats over it. */
export const PropertiesPanelButton = memo(function PropertiesPanelButton() {
  const isShown = useUiOptionsStore(state => state.showPropertiesPanel)
  const isDocked = useSettingsStore(state => state.dockPropertiesPanel)
  const area = useRef<HTMLDivElement>(null)
  // Active only while the panel is open and floats; a docked panel stays open on clicks elsewhere.
  // The area includes the toggle, because a press on it would otherwise count as outside and close
  // the panel, and its command could then open it again.
  useClickOutsideHandler(area, () => setShowPropertiesPanel(false), isShown && !isDocked)
  return (
    <div ref={area} className={styles.properties}>
      <div className={styles.group}>
        <PanelToggle command="togglePropertiesPanel" help="propertiesPanelToggle" isShown={isShown}>
          <PropertiesGlyph />
        </PanelToggle>
      </div>
      <PropertiesPanel isDockedLocation={false} />
    </div>
  )
})

export function useIsVideoPreviewShown(): boolean {
  // The setting is only a wish: with it on and nothing visual in the project, the result is false,
  // and it turns true once the project has a visual.
  const isWanted = useSettingsStore(state => state.showVideoPreview)
  // The hook stands to the left of &&, so that it is called in each render; the other way round a
  // false setting would skip it, which React doesn't allow.
  return useProjectStore(state => state.projectHasVisual) && isWanted
}

interface PanelToggleProps {
  command: MainCommandName
  help: HelpLocation
  isShown: boolean
  testClass?: string
  children: ReactNode
}

const PanelToggle = ({ command, help, isShown, testClass, children }: PanelToggleProps) => (
  <HelpPopover location={help}>
    <CommandButton command={command} className={testClass} aria-pressed={isShown}>
      {children}
    </CommandButton>
  </HelpPopover>
)
