import { memo, type ReactNode } from 'react'
import type { Seconds } from '../../../engine/times'
import { HelpPopover } from '../../chrome/help/HelpPopover'
import { useProject, useProjectEditor, useProjectStore } from '../../editor/useProjectStore'
import { useSigninStore } from '../../foundation/cloud/signIn/useSigninStore'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { getToolTip } from '../../foundation/commands/commandTable'
import { classNames } from '../../foundation/screen/interfaceConstants'
import type { SectionGeometry } from '../../model/transcript/lines/SectionGeometry'
import { strings } from '../../resources/strings'
import { useCommandEnabledStates } from '../../stores/useCommandEnabledStates'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { setCreateFlyoutOpenIndex, useWindowDimensions } from '../../stores/useWindowDimensions'
import { Avatar } from '../../stylekit/Avatar'
import { Edit16x16Glyph, Undo16x16Glyph } from '../../stylekit/glyphs'
import { SimpleButton, type SimpleButtonProps } from '../../stylekit/SimpleButton'
import { CreateFlyout } from '../create/CreateFlyout'
import { type FlyoutScenes, showFlyoutTab } from '../create/flyoutState'
import { startRecordingAndCloseRecordingFlyout } from '../recording/startRecording'
import styles from './CreateFlyoutButton.module.css'
import { getCreateButtonFace } from './createButtonFace'
import { GenerateGlyph, RecordGlyph, StopGlyph } from './createButtonPictures'
import { getThumbnailSignature, SceneThumbnail } from './SceneThumbnail'
import { useFirstTimeHelp } from './useFirstTimeHelp'
import { useShouldRegenerateAvatar } from './useShouldRegenerateAvatar'

interface CreateFlyoutButtonProps extends FlyoutScenes {
  index: number
  isRecordingInSection: boolean
}

/** The wide button at the left of a scene. It shows what the scene holds, opens its flyout and records into it. */
export const CreateFlyoutButton = memo(function CreateFlyoutButton(props: CreateFlyoutButtonProps) {
  const { index, section, previousSection, nextSection, isRecordingInSection } = props
  const isFlyoutOpen = useWindowDimensions(state => state.createFlyoutOpenIndex === index)
  const isAboutToRecord = useUiOptionsStore(state => state.isRecordingFlyoutOpen)
  const hasVideo = useProjectStore(
    ({ projectHasVisual, transcriptModel }) =>
      projectHasVisual &&
      !!section.section &&
      transcriptModel?.sectionsModel.sectionHasVisual(section.section.startTime),
  )
  useShouldRegenerateAvatar(useProjectEditor(), section.section)
  const border = isAboutToRecord || isRecordingInSection ? styles.recordingBorder : styles.createBorder
  return (
    <div className={`${styles.area} ${border} ${classNames.eventHandlingBoundary}`}>
      {isAboutToRecord ? (
        <RecordButton seconds={section.startTime ?? previousSection?.endTime ?? 0} />
      ) : isRecordingInSection ? (
        <StopButton />
      ) : hasVideo ? (
        <VideoButton section={section} onClick={() => openFlyout(index, section)} />
      ) : (
        <CreateButton
          section={section}
          isFirst={!previousSection}
          onClick={() => openFlyout(index, section)}
        />
      )}
      {isFlyoutOpen && (
        <CreateFlyout section={section} previousSection={previousSection} nextSection={nextSection} />
      )}
    </div>
  )
})

function openFlyout(index: number, { section }: SectionGeometry): void {
  if (section?.avatarData?.shouldRegenerate) showFlyoutTab('generate-avatar')
  setCreateFlyoutOpenIndex(index)
}

/** What is made for one scene moves those behind it, and a take would go in among other words. */
const useIsRecording = () => useUiOptionsStore(state => state.recordingState !== 'stopped')

function RecordButton({ seconds }: { seconds: Seconds }) {
  const isEnabled = useCommandEnabledStates(state => state.commandEnabledStates.record === 'enabled')
  return (
    <WideButton
      icon={<RecordGlyph />}
      className={`${styles.button} ${classNames.recordCreateButton}`}
      label={strings.recordSection}
      tooltip={getToolTip('record', 'toggleRecording')}
      isDisabled={!isEnabled}
      onClick={() => startRecordingAndCloseRecordingFlyout(seconds)}
    />
  )
}

function StopButton() {
  const isEnabled = useCommandEnabledStates(state => state.commandEnabledStates.stopRecording === 'enabled')
  return (
    <WideButton
      icon={<StopGlyph />}
      label={strings.recordingLabel}
      tooltip={getToolTip('stopRecording', 'toggleRecording')}
      isDisabled={!isEnabled}
      onClick={() => sendLocalCommand('stopRecording')}
    />
  )
}

function VideoButton({ section, onClick }: { section: SectionGeometry; onClick: () => void }) {
  const project = useProject()
  const isRecording = useIsRecording()
  const isOutdated = section.section?.avatarData?.shouldRegenerate
  return (
    <SimpleButton
      buttonType="dark"
      className={`${styles.button} ${styles.videoButton}`}
      tooltip={strings.tooltips.createFlyout}
      isDisabled={isRecording}
      onClick={onClick}
    >
      <SceneThumbnail
        start={project.editIndex(section.startTime ?? 0)}
        end={project.editIndex(section.endTime ?? 0)}
        signature={getThumbnailSignature(section.section)}
      />
      <span className={styles.strip}>
        {isOutdated ? <Undo16x16Glyph fill="white" /> : <Edit16x16Glyph fill="white" />}
        {isOutdated ? strings.create.avatarRegenerateOverlay : strings.create.avatarEditOverlay}
      </span>
    </SimpleButton>
  )
}

function CreateButton({
  section,
  isFirst,
  onClick,
}: {
  section: SectionGeometry
  isFirst: boolean
  onClick: () => void
}) {
  const face = getCreateButtonFace(
    section,
    useSigninStore(state => state.hasCheckedProfile),
  )
  const showsFirstHelp = useFirstTimeHelp(isFirst)
  const isRecording = useIsRecording()
  const isUserAudio = face === 'userAudio'
  return (
    <HelpPopover
      location={isUserAudio ? 'createWithUserAudio' : 'generateButtonCarousel'}
      alwaysShow={showsFirstHelp}
    >
      <WideButton
        icon={isUserAudio ? <UserPicture /> : <GenerateGlyph isActive={face === 'generatedSpeech'} />}
        label={isUserAudio ? strings.create.audioButtonLabel : strings.create.generateButtonLabel}
        tooltip={strings.tooltips.createFlyout}
        isDisabled={isRecording}
        onClick={onClick}
      />
    </HelpPopover>
  )
}

function UserPicture() {
  const name = useSigninStore(state => state.userProfileDisplayName ?? '')
  const imageUrl = useSigninStore(state => state.userProfileImageUrl ?? '')
  return (
    <span className={styles.avatar}>
      <Avatar userDisplayName={name} avatarImageUrl={imageUrl} />
    </span>
  )
}

function WideButton({ icon, label, ...button }: SimpleButtonProps & { icon: ReactNode; label: string }) {
  return (
    <SimpleButton buttonType="dark" className={styles.button} {...button}>
      <span className={styles.icon} aria-hidden={true}>
        {icon}
      </span>
      {label}
    </SimpleButton>
  )
}
