import { memo, useEffect, useRef } from 'react'
import { hasLoginAction } from '../../../cli/parseArguments'
import { getUserProfile } from '../../foundation/cloud/profileService'
import { setUserProfile, useSigninStore } from '../../foundation/cloud/signIn/useSigninStore'
import { verbolo_analytics_default } from '../../foundation/cloud/verboloAnalytics'
import { Settings } from '../../foundation/settings/Settings'
import { askWhileOffline } from './askWhileOffline'
import { checkSignin } from './checkSignin'
import { SignInModal } from './SignInModal'

/** Mounted once. Signs in at the start, and covers the window whenever nobody is signed in. */
export const SignInGate = memo(function SignInGate() {
  const state = useSigninStore()
  const { isSignedIn, hasCheckedSignin, cliLoginRequested, isOnline } = state
  const isCliLogin = cliLoginRequested ?? hasLoginAction(Settings.commandLineArguments ?? [])
  const showSignIn = hasCheckedSignin && !isSignedIn

  // At every change, not only of the flag: a sign-out right after a check may reset it before that was drawn.
  useEffect(() => {
    if (!state.hasCheckedSignin) void checkSignin(isCliLogin)
  }, [state, isCliLogin])

  useEffect(() => {
    if (!isSignedIn) return
    verbolo_analytics_default.signInCompleted()
    // A slow answer must not put the name of who has left on the next one's account.
    let isSameUser = true
    void getUserProfile().then(profile => isSameUser && setUserProfile(profile))
    return () => {
      isSameUser = false
    }
  }, [isSignedIn])

  useOfflineQuestion(showSignIn && !isOnline && !isCliLogin && !Settings.headlessMode)

  return <SignInModal showSignIn={showSignIn} />
})

/** The network may come and go while the question is open: it is still asked only once. */
function useOfflineQuestion(isDue: boolean) {
  const asking = useRef<Promise<void>>(undefined)
  useEffect(() => {
    if (!isDue) return
    asking.current ??= askWhileOffline().finally(() => {
      asking.current = undefined
    })
  }, [isDue])
}
