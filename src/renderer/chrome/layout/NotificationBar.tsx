import { memo } from 'react'
import { commandSender, localCommandSender } from '../../foundation/commands/commandBus'
import sharedStyles from '../../resources/sharedStyles.module.css'
import { strings } from '../../resources/strings'
import { updateNotificationState, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { notificationBarHeight } from '../../stores/useWindowDimensions'
import styles from './NotificationBar.module.css'

/** One line under the header, which slides open when there is something to say. */
export const NotificationBar = memo(function NotificationBar() {
  const { offlineBannerVisible, updateBannerVisible, recognizerNotice } = useUiOptionsStore(
    state => state.notificationState,
  )
  const height = offlineBannerVisible || updateBannerVisible || recognizerNotice ? notificationBarHeight : 0
  return (
    <div className={sharedStyles.afterElementGradientLineCommonStyles}>
      <div className={styles.bar} style={{ height }} role="status">
        {offlineBannerVisible && <span>{strings.notificationBarOffline}</span>}
        {updateBannerVisible && <UpdateReadyNotification />}
        {recognizerNotice && <RecognizerNotice text={recognizerNotice} />}
      </div>
    </div>
  )
})

function UpdateReadyNotification() {
  const [before, between, after] = strings.updateReady.split('{}')
  return (
    <span>
      {before}
      <Link text={strings.whatsNew} onClick={localCommandSender('showWhatsNewDialog')} />
      {between}
      <Link text={strings.relaunchNow} onClick={commandSender('tryQuitAndUpdate')} />
      {after}
    </span>
  )
}

const RecognizerNotice = ({ text }: { text: string }) => (
  <>
    <span title={text}>{text}</span>
    <Link
      text={strings.recognizerNotice.dismiss}
      onClick={() => updateNotificationState('recognizerNotice', null)}
    />
  </>
)

const Link = ({ text, onClick }: { text: string; onClick: () => void }) => (
  <button
    type="button"
    className={`${styles.link} ${sharedStyles.keyboardFocusOutlineStyling}`}
    onClick={onClick}
  >
    {text}
  </button>
)
