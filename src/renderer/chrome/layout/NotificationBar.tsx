import { memo } from 'react'
import type { FetchableModel } from '../../../protocols/installedModels'
import { commandSender, localCommandSender } from '../../foundation/commands/commandBus'
import sharedStyles from '../../resources/sharedStyles.module.css'
import { strings } from '../../resources/strings'
import {
  type NotificationState,
  updateNotificationState,
  useUiOptionsStore,
} from '../../stores/useUiOptionsStore'
import { notificationBarHeight } from '../../stores/useWindowDimensions'
import { BannerNotification } from '../banner/BannerNotification'
import { LinkButton } from '../controls/LinkButton'
import { offerModel } from '../downloads/offerModel'
import styles from './NotificationBar.module.css'

/** One line under the header, which slides open when there is something to say. */
export const NotificationBar = memo(function NotificationBar() {
  const { offlineBannerVisible, updateBannerVisible, recognizerNotice, messagingBannerState } =
    useUiOptionsStore(state => state.notificationState)
  const hasBanner = messagingBannerState.isVisible
  const isOpen = hasBanner || offlineBannerVisible || updateBannerVisible || recognizerNotice
  const line = hasBanner
    ? sharedStyles.afterElementSolidYellowLineCommonStyles
    : sharedStyles.afterElementGradientLineCommonStyles
  return (
    <div className={line}>
      <div className={styles.bar} style={{ height: isOpen ? notificationBarHeight : 0 }} role="status">
        {hasBanner ? (
          <BannerNotification banner={messagingBannerState} />
        ) : (
          <>
            {offlineBannerVisible && <SystemOfflineNotification />}
            {updateBannerVisible && <UpdateReadyNotification />}
            {recognizerNotice && <RecognizerNotice {...recognizerNotice} />}
          </>
        )}
      </div>
    </div>
  )
})

const SystemOfflineNotification = () => <span>{strings.notificationBarOffline}</span>

function UpdateReadyNotification() {
  const [before, between, after] = strings.updateReady.split('{}')
  return (
    <span>
      {before}
      <LinkButton onClick={localCommandSender('showWhatsNewDialog')}>{strings.whatsNew}</LinkButton>
      {between}
      <LinkButton onClick={commandSender('tryQuitAndUpdate')}>{strings.relaunchNow}</LinkButton>
      {after}
    </span>
  )
}

function RecognizerNotice({ text, model }: NonNullable<NotificationState['recognizerNotice']>) {
  const texts = strings.recognizerNotice
  const dismiss = () => updateNotificationState('recognizerNotice', null)
  const download = (model: FetchableModel) => {
    dismiss()
    void offerModel(model, strings.close)
  }
  return (
    <>
      <span title={text}>{text}</span>
      {model && <LinkButton onClick={() => download(model)}>{texts.download}</LinkButton>}
      <LinkButton onClick={dismiss}>{texts.dismiss}</LinkButton>
    </>
  )
}
