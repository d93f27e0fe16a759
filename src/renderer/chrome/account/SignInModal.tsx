import { type CSSProperties, type KeyboardEvent, type MouseEvent, useLayoutEffect, useState } from 'react'
import { auth_service_default } from '../../foundation/cloud/signIn/authService'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import icon from '../../resources/icon.svg'
import { strings } from '../../resources/strings'
import { setSignInModalVisible } from '../../stores/useUiOptionsStore'
import { NvxStyles } from '../../stylekit/NvxStyles'
import { Spinner } from '../../stylekit/Spinner'
import { BasicModalWithBoundary } from '../dialogs/BasicModalWithBoundary'
import styles from './SignInModal.module.css'
import { signInWithBrowser } from './signInWithBrowser'

const signInModalHeight = '24rem'
const bodyStyle = { height: signInModalHeight, '--brand': NvxStyles.color.brand.product } as CSSProperties
const stay = () => {}

/** Can't be dismissed. */
export function SignInModal({ showSignIn }: { showSignIn: boolean }) {
  const [launchedSignInWindow, setLaunchedSignInWindow] = useState(false)

  useLayoutEffect(() => {
    setSignInModalVisible(showSignIn)
    return () => setSignInModalVisible(false)
  }, [showSignIn])

  async function signIn(createNewAccount: boolean) {
    setLaunchedSignInWindow(true)
    await signInWithBrowser(createNewAccount)
    setLaunchedSignInWindow(false)
  }

  function cancelSignInAttempt() {
    auth_service_default.cancelAuthentication()
    setLaunchedSignInWindow(false)
  }

  if (!showSignIn) return null
  return (
    <BasicModalWithBoundary
      themeName="dawn"
      title={strings.signIn}
      headerVisible={false}
      height={signInModalHeight}
      zIndex={zIndex.signIn}
      offsetTop="calc(50vh - 232px)"
      onEnterKey={stay}
      onEscapeKey={stay}
    >
      <div className={styles.body} style={bodyStyle}>
        <img src={icon} width={128} height={128} alt={strings.appName} />
        <p className={styles.message} aria-live="polite">
          {launchedSignInWindow ? strings.waitingForSignInMessage : strings.youMustSignIn}
        </p>
        {launchedSignInWindow && <Spinner themeName="dawn" />}
        {!launchedSignInWindow && (
          <Button look={styles.filled} label={strings.signIn} run={() => signIn(false)} />
        )}
        {launchedSignInWindow ? (
          <Button
            key="cancel"
            look={styles.outlined}
            label={strings.cancelSignIn}
            run={cancelSignInAttempt}
          />
        ) : (
          <Button key="create" look={styles.link} label={strings.createNewAccount} run={() => signIn(true)} />
        )}
      </div>
    </BasicModalWithBoundary>
  )
}

function Button({ look, label, run }: { look: string | undefined; label: string; run(): void }) {
  const runOnEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    // Otherwise the browser would press the button that has the focus by then.
    event.preventDefault()
    if (!event.repeat) run()
  }
  // "Cancel" takes the place of the link, and would get the second half of a double click.
  const runOnClick = ({ detail }: MouseEvent) => detail < 2 && run()
  return (
    <button type="button" className={`${styles.button} ${look}`} onClick={runOnClick} onKeyDown={runOnEnter}>
      {label}
    </button>
  )
}
