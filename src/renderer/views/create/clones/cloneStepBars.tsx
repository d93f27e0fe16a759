// The header and the footer of every step. The button that leads on has `data-next`, and gets the focus.
import { strings } from '../../../resources/strings'
import {
  ArrowLeft20x20Glyph,
  ArrowRight16x16Glyph,
  MediaControlPlay16x16Glyph,
  Redo16x16Glyph,
} from '../../../stylekit/glyphs'
import { RecordGlyph } from '../../recording/recordingGlyphs'
import { CtaMainButtonText, MainButtonText } from '../parts/panelParts'
import { SmallStopGlyph } from '../parts/previewGlyphs'
import { getWayOut } from './cloneCreationErrors'
import { FlowButton, LearnMoreLink, type StepProps } from './cloneStepParts'
import styles from './VoiceCloneCreateView.module.css'

const texts = strings.generateAudio.voiceCloning.create

/**
 * Cancel is missing while submitting, the one step without it. Page numbers are counted from 0 in
 * the state and from 1 on screen, so index 0 of three pages is passed on as 1 and 3.
 */
export function CloneStepHeader({ creation, state: { step, scriptData, scriptPageIndex } }: StepProps) {
  return (
    <div className={styles.header}>
      {step !== 'submitting' && (
        <FlowButton place="left" onClick={() => creation.handleCancel()}>
          <ArrowLeft20x20Glyph />
          <MainButtonText>{strings.cancel}</MainButtonText>
        </FlowButton>
      )}
      {step === 'recording' && (
        <span className={`${styles.center} ${styles.recordingSign}`} role="status">
          {texts.recordingInProgress}
        </span>
      )}
      <span className={styles.right}>
        {step === 'setup' && <LearnMoreLink>{texts.recordingTipsTitle}</LearnMoreLink>}
        {(step === 'instructions' || step === 'countdown') && texts.estimatedTime}
        {step === 'recording' && texts.pageIndicator(scriptPageIndex + 1, scriptData?.script.length ?? 0)}
      </span>
    </div>
  )
}

/**
 * The key gives each step fresh buttons. Without it React could reuse the button of the previous
 * step for one that does something else.
 */
export const CloneStepFooter = (props: StepProps) => (
  <div className={styles.footer}>
    <FooterButtons key={props.state.step} {...props} />
  </div>
)

function FooterButtons({ creation, state }: StepProps) {
  const { isBusy, isReviewPlaying } = state
  // Shared by 'recording' and 'review', with different labels. Disabled while a recording is being
  // finished, when `handleRestart` would return anyway.
  const restart = (label: string) => (
    <FlowButton place="left" disabled={isBusy} onClick={() => creation.handleRestart()}>
      <Redo16x16Glyph />
      <MainButtonText>{label}</MainButtonText>
    </FlowButton>
  )
  // The view looks for an enabled `data-next` button whenever the step or `isBusy` changes. While
  // busy there is none, so the view holds the focus and hands it to the button afterwards.
  const next = { place: 'center', 'data-next': true, disabled: isBusy } as const

  switch (state.step) {
    case 'setup':
      // `disabled` comes after the spread and replaces its value, so it has to repeat `isBusy`
      // next to the check for an empty name.
      return (
        <FlowButton {...next} disabled={!state.name || isBusy} onClick={() => creation.fetchScriptAndStart()}>
          <CtaMainButtonText>{texts.getStarted}</CtaMainButtonText>
        </FlowButton>
      )
    case 'instructions':
      return (
        <FlowButton {...next} onClick={() => creation.handleRecord()}>
          <RecordGlyph />
          <MainButtonText>{texts.record}</MainButtonText>
        </FlowButton>
      )
    case 'recording': {
      // With three pages this is true from index 2 on. Without a script it is true as well, as 0
      // >= -1, so the recording can still be finished.
      const isLastPage = state.scriptPageIndex >= (state.scriptData?.script.length ?? 0) - 1
      // Next and Done are the same component in the same place, so React keeps the element and its
      // focus when the last page comes up. The view's focus effect doesn't run for a turned page.
      return (
        <>
          {restart(texts.restart)}
          {isLastPage ? (
            <FlowButton {...next} value="done" onClick={() => creation.handleFinishRecording()}>
              <SmallStopGlyph />
              <MainButtonText>{texts.done}</MainButtonText>
            </FlowButton>
          ) : (
            <FlowButton {...next} onClick={() => creation.handleNextPage()}>
              <CtaMainButtonText>{texts.next}</CtaMainButtonText>
              <ArrowRight16x16Glyph />
            </FlowButton>
          )}
        </>
      )
    }
    // No button here leads on; the one that submits is in the body, next to the consent.
    case 'review':
      return (
        <>
          {restart(texts.restartRecording)}
          <FlowButton place="right" onClick={() => creation.handleReviewRecording()}>
            {isReviewPlaying ? <SmallStopGlyph /> : <MediaControlPlay16x16Glyph />}
            <MainButtonText>{isReviewPlaying ? texts.stopReview : texts.reviewRecording}</MainButtonText>
          </FlowButton>
        </>
      )
    case 'error': {
      // The action is the name of a method of `CloneCreation`, called on the instance below so
      // that `this` is kept.
      const { action, label } = getWayOut(state.error)
      return (
        <FlowButton {...next} onClick={() => creation[action]()}>
          <MainButtonText>{label}</MainButtonText>
        </FlowButton>
      )
    }
    // The countdown and the submission go on by themselves and have no footer buttons.
    default:
      return null
  }
}
