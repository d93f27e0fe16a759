import { useEffect, useRef, useState } from 'react'
import { BasicModalWithBoundary } from '../../chrome/dialogs/BasicModalWithBoundary'
import { ModalCloseButton } from '../../chrome/dialogs/ModalCloseButton'
import { OfflinePlaceholder } from '../../chrome/dialogs/OfflinePlaceholder'
import { useBrowserView } from '../../chrome/dialogs/useBrowserView'
import { registerHandlers, unregisterHandlers } from '../../foundation/commands/commandBus'
import { strings } from '../../resources/strings'
import styles from './kelvistaNotices.module.css'
import { SvgEditKelvistaTimeline } from './kelvistaPictures'

const texts = strings.exportKelvista

/** The maker's page about the video editor, for who hasn't installed it. */
export function KelvistaMarketingModal({ onClose }: { onClose: () => void }) {
  const area = useRef<HTMLDivElement>(null)
  const [standsInPlace, setStandsInPlace] = useState(false)
  useBrowserView(area, standsInPlace, 'showKelvistaMarketingView', 'closeKelvistaMarketingView')

  useEffect(() => {
    const handlers = registerHandlers({ kelvistaMarketingCloseClicked: onClose })
    return () => unregisterHandlers(handlers)
  }, [onClose])

  const offline = (
    <div className={styles.marketing}>
      <div className={styles.picture}>
        <SvgEditKelvistaTimeline />
      </div>
      <ModalCloseButton onClick={onClose} fill="#000000" />
      <p>
        {texts.offlineMarketing1}
        <br />
        {texts.offlineMarketing2}
      </p>
    </div>
  )
  return (
    <BasicModalWithBoundary
      title={strings.errorMessage.kelvistaSyncError.couldNotFindKelvistaInstallForSync.title}
      themeName="dusk"
      headerVisible={false}
      width={654}
      onEnterKey={() => {}}
      onEscapeKey={onClose}
      animationEnd={() => setStandsInPlace(true)}
    >
      <OfflinePlaceholder placeholder={offline}>
        <div className={styles.marketing} ref={area} />
      </OfflinePlaceholder>
    </BasicModalWithBoundary>
  )
}
