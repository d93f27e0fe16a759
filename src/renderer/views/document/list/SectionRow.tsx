import { memo } from 'react'
import { HelpPopover } from '../../../chrome/help/HelpPopover'
import { useProjectStore } from '../../../editor/useProjectStore'
import {
  firstSectionTop,
  type SectionGeometry,
  titleOffset,
} from '../../../model/transcript/lines/SectionGeometry'
import { type UiOptionsState, useUiOptionsStore } from '../../../stores/useUiOptionsStore'
import { CreateFlyoutButton } from '../../scenes/CreateFlyoutButton'
import { EmptyScene } from '../scene/EmptyScene'
import { Section, type SectionProps } from '../scene/Section'
import { SceneTitleContainer } from '../title/SceneTitleContainer'
import styles from './SectionList.module.css'

interface SectionRowProps extends Omit<SectionProps, 'isRecordingInSection'> {
  index: number
  previous: SectionGeometry | undefined
  /** Only while the row's create flyout is open: an edit of the next scene needn't draw this one. */
  next: SectionGeometry | undefined
  /** With the row's index when the focus enters it, with -1 when it leaves. */
  onFocusChange: (index: number) => void
}

/** A scene in its place in the list: title, create button and bubble. */
export const SectionRow = memo(function SectionRow({
  index,
  previous,
  next,
  onFocusChange,
  ...section
}: SectionRowProps) {
  const { geometry, width } = section
  const scriptingMode = useUiOptionsStore(state => state.scriptingMode)
  const isRecordingInSection = useUiOptionsStore(state => isRecordingInto(geometry, state))
  const projectIsEmpty = useProjectStore(state => state.projectIsEmpty)
  const isEmpty = geometry.flatItems.every(item => item.isPlaceholder && item.lastText === '')
  // A project that was deleted to its last word has no scene, but a marker that restores it.
  const isAllDeleted = useProjectStore(state => !geometry.section && !!state.undeletePoints?.length)
  const invites = isEmpty && !scriptingMode && !isRecordingInSection && !projectIsEmpty

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the focus is that of the controls inside.
    <div
      className={styles.row}
      style={{
        top: Math.max(geometry.top, firstSectionTop) - titleOffset,
        gridTemplateColumns: `180px ${width}px`,
      }}
      onFocus={() => onFocusChange(index)}
      onBlur={({ target }) => {
        // The window's own blur leaves the focus where it is.
        if (target !== document.activeElement) onFocusChange(-1)
      }}
    >
      <div className={styles.title}>
        {geometry.section && <SceneTitleContainer index={index} section={geometry.section} />}
      </div>
      <div className={styles.createButton}>
        <CreateFlyoutButton
          index={index}
          section={geometry}
          previousSection={previous}
          nextSection={next}
          isRecordingInSection={isRecordingInSection}
        />
      </div>
      {invites ? (
        <EmptyScene
          width={width}
          place={geometry.flatItems[0]}
          startSeconds={geometry.startTime ?? 0}
          isAllDeleted={isAllDeleted}
        />
      ) : (
        <HelpPopover location="editGeneratedAudio" isOff={!geometry.section?.ttsData}>
          <Section {...section} isRecordingInSection={isRecordingInSection} />
        </HelpPopover>
      )}
    </div>
  )
})

function isRecordingInto({ section, flatItems }: SectionGeometry, state: UiOptionsState): boolean {
  if (state.recordingState === 'stopped') return false
  return state.recordingStartTime === (section?.startTime ?? 0) || flatItems.some(item => item.isIncoming)
}
