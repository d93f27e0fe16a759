/*
 * Shows the first steps in a modal whose middle is an empty area for a browser view. The area's
 * ref, a flag and the commands that show and close the video go to useBrowserView. The flag turns
 * true when the modal's opening animation ends, because before that the area is not yet in its
 * final place.
 */
import { useRef, useState } from 'react'
import { strings } from '../../resources/strings'
import { BasicModalWithBoundary } from '../dialogs/BasicModalWithBoundary'
import { ModalCloseButton } from '../dialogs/ModalCloseButton'
import { OfflinePlaceholder } from '../dialogs/OfflinePlaceholder'
import { useBrowserView } from '../dialogs/useBrowserView'
import styles from './OnboardingModal.module.css'

const texts = strings.onboardingModal

/** The first steps, for somebody who has never seen the editor. */
export function OnboardingModal({ onClose }: { onClose: () => void }) {
  const area = useRef<HTMLDivElement>(null)
  const [standsInPlace, setStandsInPlace] = useState(false)
  // The hook gets the ref and not its element, which is still null during the first render.
  useBrowserView(area, standsInPlace, 'showOnboardingVideo', 'closeOnboardingVideo')
  // Enter has an empty handler here, so it does not dismiss the modal; Escape and the close button
  // do.
  return (
    <BasicModalWithBoundary
      title={texts.gettingStartedHeader}
      themeName="dawn"
      headerVisible={false}
      width="40rem"
      offsetTop="max(2.5rem, 50vh - 257px)"
      onEnterKey={() => {}}
      onEscapeKey={onClose}
      animationEnd={() => setStandsInPlace(true)}
    >
      <div className={styles.content}>
        <ModalCloseButton onClick={onClose} />
        <h1 className={styles.heading}>{texts.gettingStartedHeader}</h1>
        <p className={styles.line}>{texts.gettingStartedSubHeader}</p>
        <OfflinePlaceholder placeholder={<div className={styles.area}>{texts.offlinePlaceholder}</div>}>
          <div className={styles.area} ref={area} />
        </OfflinePlaceholder>
      </div>
    </BasicModalWithBoundary>
  )
}
