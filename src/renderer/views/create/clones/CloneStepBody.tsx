/*
 * Draws the middle part of the clone creation view, picked by the current step. It keeps no state:
 * what it shows comes from the creation's store through `props.state`, and input goes back through
 * `creation`, which changes the store and causes the next drawing. The three steps around the
 * recording share the script card and differ in its countdown and in what lies on top of the text.
 * Most buttons are in the header and footer, but the one that submits the clone is here.
 */
import { useId } from 'react'
import { DropdownList } from '../../../chrome/controls/dropdown/Dropdown'
import { StyledCheckbox } from '../../../chrome/controls/StyledCheckbox'
import { DarkTextInput } from '../../../chrome/dialogs/DarkTextInput'
import { WarningTriangle } from '../../../chrome/pictures/WarningTriangle'
import { lookForDevices } from '../../../foundation/media/lookForDevices'
import { strings } from '../../../resources/strings'
import { useSettingsStore } from '../../../stores/useSettingsStore'
import { Spinner } from '../../../stylekit/Spinner'
import { RecordGlyph } from '../../recording/recordingGlyphs'
import { CtaMainButtonText } from '../parts/panelParts'
import { describeCloneError } from './cloneCreationErrors'
import { FlowButton, LearnMoreLink, type StepProps, UserAvatar, VoiceCloneIcon } from './cloneStepParts'
import { FadingScriptCard } from './FadingScriptCard'
import styles from './VoiceCloneCreateView.module.css'

const texts = strings.generateAudio.voiceCloning.create
/**
 * Ties the label to the checkbox, so that a click on the text toggles it too. A fixed id will do
 * because one review is shown at a time.
 */
const consentCheckboxId = 'voice-clone-consent'
/**
 * Used for the grid's middle column and for the dropdown, which must agree for the two fields to
 * line up.
 */
const FIELD_WIDTH = 268

export function CloneStepBody(props: StepProps) {
  const { step, error, scriptData, scriptPageIndex, countdownRemaining } = props.state
  // Empty as long as no script is loaded, and also if the index lies beyond its pages.
  const page = scriptData?.script[scriptPageIndex] ?? ''
  switch (step) {
    case 'setup':
      return <Setup {...props} />
    case 'instructions':
      return (
        <FadingScriptCard text={page} countdown="waiting">
          <div className={styles.instructions}>
            <div>{texts.instructionsSubtitle}</div>
            <div>
              {texts.instructionsClickRecordPrefix} <RecordGlyph />
              {texts.instructionsClickRecordSuffix}
            </div>
            <p>{texts.instructionsReminder}</p>
          </div>
        </FadingScriptCard>
      )
    // The card gets the number as well as the child, because its veil depends on the seconds left.
    case 'countdown':
      return (
        <FadingScriptCard text={page} countdown={countdownRemaining}>
          <div
            className={styles.count}
            role="status"
            aria-label={texts.countdownAccessibility(countdownRemaining)}
          >
            {countdownRemaining}
          </div>
        </FadingScriptCard>
      )
    case 'recording':
      // Zero stands for a running recording, and without children nothing covers the page that is
      // being read.
      return <FadingScriptCard text={page} countdown={0} />
    case 'review':
      return <Review {...props} />
    case 'submitting':
      return (
        <>
          <Spinner themeName="dusk" />
          <div role="status">{strings.generateAudio.voiceCloning.creatingVoiceClone}</div>
        </>
      )
    case 'error': {
      // Happens after "try again" for a script that couldn't be fetched: `fetchScriptAndStart`
      // clears the error first and changes the step only when the answer is there. Until then the
      // setup is shown, with the footer's button disabled.
      if (!error) return <Setup {...props} />
      const { title, message } = describeCloneError(error)
      return (
        <div role="alert">
          <h2 className={styles.title}>
            <WarningTriangle />
            {title}
          </h2>
          <p className={styles.description}>{message}</p>
        </div>
      )
    }
  }
}

/**
 * Name and microphone are written straight to the store on each change; nothing has to be
 * confirmed. The choice of microphone applies to this creation and is read when the countdown
 * ends.
 */
function Setup({ creation, state: { name, deviceId } }: StepProps) {
  const devices = useSettingsStore(settings => settings.inputDevices)
  // The devices are a map from id to label: with `{ a: 'Desk', b: 'Headset' }` and the device id
  // 'b', the second option is selected and its label becomes the dropdown's title.
  const options = Object.entries(devices).map(([id, label]) => ({ id, label, isSelected: id === deviceId }))
  const nameId = useId()
  return (
    <>
      <div>
        <h2 className={styles.title}>
          <VoiceCloneIcon />
          {texts.setupTitle}
        </h2>
        <p className={styles.description}>
          {texts.setupSubtitle} <LearnMoreLink>{texts.learnMore}</LearnMoreLink>
        </p>
      </div>
      <UserAvatar size="mediumLarge48" />
      <div className={styles.fields} style={{ gridTemplateColumns: `1fr ${FIELD_WIDTH}px 1fr` }}>
        <label htmlFor={nameId}>{texts.nameLabel}</label>
        <DarkTextInput
          id={nameId}
          value={name}
          onChange={event => creation.set({ name: event.target.value })}
        />
        <span>{texts.microphoneLabel}</span>
        <DropdownList
          aria-label={texts.microphoneLabel}
          width={FIELD_WIDTH}
          alignment="bottom-left"
          options={options}
          selectedTitle={options.find(option => option.isSelected)?.label ?? texts.noMicrophoneAvailable}
          isDisabled={options.length === 0}
          onIsOpenChange={lookForDevices}
          onChange={id => creation.set({ deviceId: id })}
        />
      </div>
    </>
  )
}

/**
 * The button stays disabled until consent is given, and `handleCreateVoiceClone` checks the
 * consent again. It has no `data-next`, so on this step the view itself receives the focus rather
 * than a button that submits.
 */
const Review = ({ creation, state: { hasConsented } }: StepProps) => (
  <>
    <h2 className={styles.title}>{texts.recordedTitle}</h2>
    <div className={styles.consent}>
      <StyledCheckbox
        sharedId={consentCheckboxId}
        isChecked={hasConsented}
        backgroundColor="transparent"
        borderColor="white"
        onChange={() => creation.handleConsentChange()}
      />
      <label htmlFor={consentCheckboxId}>{texts.consentLabel}</label>
      <LearnMoreLink>{texts.consentLearnMore}</LearnMoreLink>
    </div>
    <FlowButton disabled={!hasConsented} onClick={() => creation.handleCreateVoiceClone()}>
      <VoiceCloneIcon />
      <CtaMainButtonText>{texts.createVoiceClone}</CtaMainButtonText>
    </FlowButton>
  </>
)
