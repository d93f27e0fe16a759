/*
 * Lists the feature switches with a checkbox each, and two buttons that save them or put them back
 * to their defaults. The rows read from the store, while a click flips the value in
 * `channelFeatures`, the same object that saving reads. Saving therefore writes the state at that
 * moment, not the state when the modal was opened.
 */
import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import { channelFeatures, type FeatureSwitch } from '../../foundation/settings/featureSwitches'
import { palette } from '../../resources/palette'
import { strings } from '../../resources/strings'
import { useFeatureSwitchStore } from '../../stores/useFeatureSwitchStore'
import { ButtonElement } from '../../stylekit/ButtonElement'
import { StyledCheckbox } from '../controls/StyledCheckbox'
import { BasicModalWithBoundary } from '../dialogs/BasicModalWithBoundary'
import { ModalCloseButton } from '../dialogs/ModalCloseButton'
import styles from './FeatureSwitchModal.module.css'
import { clearSavedFeatures, saveFeatures } from './savedFeatures'

const texts = strings.featureSwitchModal

/** Turns features on and off at once; for later starts only when they are saved. */
export function FeatureSwitchModal({ onClose }: { onClose: () => void }) {
  // Taken without a selector, so a change of any switch renders the list again. Saving closes the
  // modal only when it succeeds; resetting leaves it open either way, so that the defaults can be
  // seen.
  const switches = useFeatureSwitchStore()
  return (
    <div className={styles.beside}>
      <BasicModalWithBoundary
        title={texts.featureSwitches}
        themeName="dusk"
        headerVisible={false}
        width="23rem"
        zIndex={zIndex.featureSwitchModal}
        onEnterKey={onClose}
        onEscapeKey={onClose}
      >
        <div className={styles.panel}>
          <h1>{texts.featureSwitches}</h1>
          <ModalCloseButton onClick={onClose} />
          <div className={styles.list}>
            {Object.entries(switches).map(([name, isOn]) => (
              <SwitchRow key={name} name={name as FeatureSwitch} isOn={isOn} />
            ))}
          </div>
          <Button
            text={texts.saveForFutureSessions}
            onClick={() => saveFeatures().match(onClose, showErrorDialog)}
          />
          <Button
            text={texts.resetFeaturesToDefaults}
            onClick={() => clearSavedFeatures().mapErr(showErrorDialog)}
          />
        </div>
      </BasicModalWithBoundary>
    </div>
  )
}

/**
 * The switch's own name serves as the label and, with a prefix, as the id that joins label and
 * checkbox.
 */
function SwitchRow({ name, isOn }: { name: FeatureSwitch; isOn: boolean }) {
  const id = `feature-switches-${name}`
  return (
    <div className={styles.row}>
      <StyledCheckbox
        sharedId={id}
        isChecked={isOn}
        onChange={() => toggleFeature(name)}
        backgroundColor="white"
        borderColor={palette.mediumGrayText}
      />
      <label htmlFor={id}>{name}</label>
    </div>
  )
}

/**
 * Changes memory only. Closing the modal without saving doesn't undo it.
 */
function toggleFeature(name: FeatureSwitch) {
  channelFeatures[name] = !channelFeatures[name]
}

/**
 * What `onClick` returns is ignored, so handlers must deal with their own failures, as both
 * callers do.
 */
const Button = ({ text, onClick }: { text: string; onClick: () => unknown }) => (
  <ButtonElement className={styles.button} centerContent={true} onClick={onClick}>
    {text}
  </ButtonElement>
)
