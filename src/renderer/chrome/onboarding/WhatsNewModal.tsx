/*
 * Shows the release notes in a browser view laid over an empty area of a modal. As the modal
 * slides into place the area moves with it, so useBrowserView is told by a flag when the animation
 * has ended. The footer has a link to all releases, which is sent to openExternal, and a button to
 * continue.
 */
import { useRef, useState } from 'react'
import { sendCommand } from '../../foundation/commands/commandBus'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import { Settings } from '../../foundation/settings/Settings'
import { accessibilityStrings } from '../../resources/accessibility'
import { strings } from '../../resources/strings'
import { ButtonElement } from '../../stylekit/ButtonElement'
import { LinkButton } from '../controls/LinkButton'
import { BasicModalWithBoundary } from '../dialogs/BasicModalWithBoundary'
import { ModalCloseButton } from '../dialogs/ModalCloseButton'
import { OfflinePlaceholder } from '../dialogs/OfflinePlaceholder'
import { useBrowserView } from '../dialogs/useBrowserView'
import styles from './WhatsNewModal.module.css'

const texts = strings.whatsNewModal

/** The release notes of the newest version. */
export function WhatsNewModal({ onClose }: { onClose: () => void }) {
  const area = useRef<HTMLDivElement>(null)
  // Set once by animationEnd and never set back; a newly mounted modal starts with false again.
  const [standsInPlace, setStandsInPlace] = useState(false)
  useBrowserView(area, standsInPlace, 'showWhatsNewView', 'closeWhatsNewView')
  // Enter, Escape, the close button and the continue button all call the same onClose. The offset
  // centres the modal but keeps it at least 2.5rem from the top: in a window 800px high it is 400
  // - 284 = 116px, while at 600px the 16px left over would be less than the minimum.
  return (
    <BasicModalWithBoundary
      title={texts.whatsNewHeader}
      themeName="dusk"
      headerVisible={false}
      width={810}
      offsetTop="max(2.5rem, 50vh - 284px)"
      zIndex={zIndex.whatsNewModal}
      onEnterKey={onClose}
      onEscapeKey={onClose}
      animationEnd={() => setStandsInPlace(true)}
    >
      <h1 className={styles.header}>{texts.whatsNewHeader}</h1>
      <ModalCloseButton onClick={onClose} fill="white" />
      <OfflinePlaceholder placeholder={<div className={styles.area}>{texts.offlinePlaceholder}</div>}>
        <div className={styles.area} ref={area} />
      </OfflinePlaceholder>
      <div className={styles.footer}>
        <LinkButton
          className={styles.allReleases}
          aria-label={accessibilityStrings.modalLinks.seeAllReleaseNotes}
          onClick={() => sendCommand('openExternal', Settings.deployment.Urls.releaseNotesAll)}
        >
          {texts.seeAllReleases}
        </LinkButton>
        <ButtonElement className={styles.continue} buttonType="dark" centerContent={true} onClick={onClose}>
          {texts.continueButton}
        </ButtonElement>
      </div>
    </BasicModalWithBoundary>
  )
}
