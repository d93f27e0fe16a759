import { useMemo } from 'react'
import { commandSender, sendLocalCommand } from '../../foundation/commands/commandBus'
import sharedStyles from '../../resources/sharedStyles.module.css'
import { strings } from '../../resources/strings'
import type { MessagingBanner } from '../../stores/useUiOptionsStore'
import { Close16x16Glyph } from '../../stylekit/glyphs'
import { LinkButton } from '../controls/LinkButton'
import styles from './BannerNotification.module.css'
import { readBanner } from './readBanner'

/** The maker's message in the notification bar. */
export function BannerNotification({ banner }: { banner: MessagingBanner }) {
  const content = useMemo(() => banner.data && readBanner(banner.data), [banner.data])
  if (!content) return null
  const { message, link } = content
  return (
    <>
      <div className={styles.line}>
        <span title={message}>{message}</span>
        {link && <LinkButton onClick={commandSender('openExternal', link.address)}>{link.label}</LinkButton>}
      </div>
      <button
        type="button"
        className={`${styles.close} ${sharedStyles.keyboardFocusOutlineStyling}`}
        aria-label={strings.close}
        onClick={() => sendLocalCommand('updateMessagingBanner', { ...banner, isVisible: false })}
      >
        <Close16x16Glyph fill="white" />
      </button>
    </>
  )
}
