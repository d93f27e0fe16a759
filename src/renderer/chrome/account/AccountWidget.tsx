import { memo, useRef, useState } from 'react'
import { openRedirect } from '../../foundation/cloud/redirects'
import { auth_service_default } from '../../foundation/cloud/signIn/authService'
import { useSigninStore } from '../../foundation/cloud/signIn/useSigninStore'
import sharedStyles from '../../resources/sharedStyles.module.css'
import { strings } from '../../resources/strings'
import { Avatar } from '../../stylekit/Avatar'
import { ControlButton } from '../../stylekit/ControlButton'
import { useOpenLayer } from '../controls/useOpenLayer'
import styles from './AccountWidget.module.css'

interface AccountWidgetProps {
  recording: { finish(): Promise<void> }
}

/** The user's avatar for the top bar. It is empty until the profile has answered. */
export const AccountWidgetWrapper = memo(function AccountWidgetWrapper(props: AccountWidgetProps) {
  const isReadyToShow = useSigninStore(state => state.isSignedIn && state.hasCheckedProfile)
  return <div className={styles.container}>{isReadyToShow && <AccountWidget {...props} />}</div>
})

function AccountWidget({ recording }: AccountWidgetProps) {
  const name = useSigninStore(state => state.userProfileDisplayName ?? '')
  const imageUrl = useSigninStore(state => state.userProfileImageUrl ?? '')
  const [isOpen, setIsOpen] = useState(false)
  const widget = useRef<HTMLDivElement>(null)
  useOpenLayer(widget, () => setIsOpen(false), isOpen)

  async function signOut() {
    setIsOpen(false)
    // The sign-in dialog will cover the button that stops it.
    await recording.finish()
    await auth_service_default.logout()
  }

  return (
    <div ref={widget}>
      <button
        type="button"
        className={`${styles.avatarButton} ${sharedStyles.keyboardFocusOutlineStyling}`}
        aria-label={strings.account}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        <Avatar userDisplayName={name} avatarImageUrl={imageUrl} />
      </button>
      {isOpen && (
        <div className={styles.dropdown}>
          <div className={styles.user}>
            <Avatar size="large" userDisplayName={name} avatarImageUrl={imageUrl} />
            <div className={styles.texts}>
              <div className={styles.name}>{name}</div>
              <div className={styles.email}>{auth_service_default.getAuthInfo().email}</div>
            </div>
          </div>
          <div className={styles.buttons}>
            <ControlButton
              buttonType="secondary"
              isFullWidth
              label={strings.myAccount}
              onClick={() => openRedirect('MyAccountUrl')}
            />
            <ControlButton buttonType="secondary" isFullWidth label={strings.signOut} onClick={signOut} />
          </div>
        </div>
      )}
    </div>
  )
}
