import { LinkButton } from '../../chrome/controls/LinkButton'
import { DarkModalWithBoundary } from '../../chrome/dialogs/DarkModalWithBoundary'
import { DialogButton } from '../../chrome/dialogs/DialogButton'
import { sendCommand } from '../../foundation/commands/commandBus'
import { Settings } from '../../foundation/settings/Settings'
import type { FileVersion } from '../../foundation/system/nodeShim'
import { strings } from '../../resources/strings'
import styles from './kelvistaNotices.module.css'
import { BothProductsPicture } from './kelvistaPictures'

const texts = strings.exportKelvista.updateKelvistaModal

/** Says that the installed video editor can't take an export. */
export function KelvistaVersionModal({ version, onClose }: { version: FileVersion; onClose: () => void }) {
  return (
    <DarkModalWithBoundary
      width={478}
      aria-label={texts.line1}
      headerHeight="76px"
      headerItems={[<BothProductsPicture key="products" />]}
      buttons={[<DialogButton key="ok" text={strings.ok} textColor="yellow" onClick={onClose} />]}
      onEnterKey={onClose}
      onEscapeKey={onClose}
    >
      <div className={styles.version}>
        <h2>{texts.line1}</h2>
        <p>{texts.line2(version.major, version.minor, version.patch)}</p>
        <LinkButton onClick={() => sendCommand('openExternal', Settings.deployment.Urls.downloadKelvista)}>
          {texts.linkText}
        </LinkButton>
      </div>
    </DarkModalWithBoundary>
  )
}
