import { type MouseEvent, memo } from 'react'
import type { EditTime } from '../../../engine/times'
import { useSigninStore } from '../../foundation/cloud/signIn/useSigninStore'
import { sendCommand, sendLocalCommand } from '../../foundation/commands/commandBus'
import type { VerboloProject } from '../../model/project/VerboloProject'
import type { ScriptSection } from '../../model/transcript/sections/ScriptSection'
import { accessibilityStrings } from '../../resources/accessibility'
import { strings } from '../../resources/strings'
import { useFeatureSwitchStore } from '../../stores/useFeatureSwitchStore'
import { Avatar } from '../../stylekit/Avatar'
import { getThumbnailSignature, SceneThumbnail } from '../scenes/SceneThumbnail'
import { getSceneContent, type SceneContent } from './getSceneContent'
import styles from './SceneBar.module.css'
import { ScriptGlyph, SparklesGlyph, SvgAiVoiceIcon, VideoGlyph } from './sceneGlyphs'

interface SceneBarItemProps {
  project: VerboloProject
  section: ScriptSection
  index: number
  endTime: EditTime
  title: string
  isSelected: boolean
}

export const SceneBarItem = memo(function SceneBarItem(props: SceneBarItemProps) {
  const { project, section, index, endTime, title, isSelected } = props
  const labelsGenerated = useFeatureSwitchStore(switches => switches.aiLabeling)
  const { startTime } = section
  const content = getSceneContent(project.transcriptModel.sectionsModel, section)
  const isGenerated = !!section.ttsData || project.audioModel.hasAIGeneratedContent(startTime, endTime)

  function goToScene(): void {
    sendLocalCommand('scrollSectionToTop', index)
    sendLocalCommand('seek', startTime)
  }

  function showSceneBarContextMenu(event: MouseEvent): void {
    event.preventDefault()
    event.stopPropagation()
    sendCommand('showSceneBarContextMenu', event.clientX, event.clientY, index, startTime, endTime)
  }

  return (
    <button
      type="button"
      className={styles.tile}
      title={title}
      aria-label={title}
      aria-current={isSelected}
      onClick={goToScene}
      onContextMenu={showSceneBarContextMenu}
    >
      {content === 'video' ? (
        <SceneThumbnail
          start={startTime}
          end={endTime}
          signature={`${getThumbnailSignature(section)}-sceneBarItem`}
          fallback={contents.video}
        />
      ) : (
        contents[content]
      )}
      <span className={styles.number}>{index + 1}</span>
      {labelsGenerated && isGenerated && (
        <span
          className={styles.generated}
          role="img"
          aria-label={accessibilityStrings.sceneBar.sceneBarItemAiIconAriaLabel}
        >
          <SparklesGlyph />
        </span>
      )}
    </button>
  )
})

const labels = strings.scenes.sceneBar.contents
const contents = {
  video: <VideoGlyph />,
  userAudio: (
    <>
      <UserAvatar />
      {labels.userAudio}
    </>
  ),
  aiVoice: (
    <>
      <SvgAiVoiceIcon />
      {labels.aiVoice}
    </>
  ),
  scriptOnly: (
    <>
      <ScriptGlyph />
      {labels.scriptOnly}
    </>
  ),
  empty: null,
} satisfies Record<SceneContent, unknown>

function UserAvatar() {
  const imageUrl = useSigninStore(state => state.userProfileImageUrl)
  const name = useSigninStore(state => state.userProfileDisplayName)
  return <Avatar size="small" avatarImageUrl={imageUrl} userDisplayName={name} />
}
