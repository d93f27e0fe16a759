/*
 * Shows the warning that comes before loading a plug-in, with a checkbox for not showing it again.
 * The tick lives in local state and leaves the modal only as the argument of onOkay, so cancelling
 * loses it. Closing the modal and storing the choice are up to the caller.
 */
import { useState } from 'react'
import { DarkModalWithBoundary } from '../../../chrome/dialogs/DarkModalWithBoundary'
import { DialogButton } from '../../../chrome/dialogs/DialogButton'
import { palette } from '../../../resources/palette'
import { strings } from '../../../resources/strings'
import { LabeledCheckbox } from '../../controls/LabeledCheckbox'

interface LoadVstWarningModalProps {
  onOkay(doNotWarnAgain: boolean): void
  onCancel(): void
}

const texts = strings.customEffect.vstWarningModal

export function LoadVstWarningModal({ onOkay, onCancel }: LoadVstWarningModalProps) {
  const [doNotWarnAgain, setDoNotWarnAgain] = useState(false)
  // Shared by the OK button and the Enter key, so both pass on the tick as it stands.
  const accept = () => onOkay(doNotWarnAgain)
  return (
    <DarkModalWithBoundary
      width={528}
      isWarning={true}
      title={texts.title}
      subtitle={texts.description}
      infoButton={
        <LabeledCheckbox
          label={texts.dontShowAgain}
          isChecked={doNotWarnAgain}
          onChange={setDoNotWarnAgain}
          checkedColor={palette.accentYellow}
          checkmarkColor={palette.mainVoxBgDark}
        />
      }
      buttons={[
        <DialogButton key="cancel" text={strings.cancel} onClick={onCancel} />,
        <DialogButton key="ok" text={strings.ok} textColor="yellow" onClick={accept} />,
      ]}
      onEnterKey={accept}
      onEscapeKey={onCancel}
    />
  )
}
