import { create } from 'zustand'
import type { UserProfile } from '../../../../protocols/profile'
import { sendLocalCommand } from '../../commands/commandBus'

interface SigninState {
  /** While it isn't known, readers look for a login action among the start's arguments. */
  cliLoginRequested: boolean | undefined
  isSignedIn: boolean
  userProfileImageUrl: string | undefined
  userProfileDisplayName: string | undefined
  /** The profile has been asked for since the sign-in, with or without success. */
  hasCheckedProfile: boolean
  isOnline: boolean
  /** Until then, no sign-in screen is shown. */
  hasCheckedSignin: boolean
}

const signedOut = {
  isSignedIn: false,
  userProfileImageUrl: undefined,
  userProfileDisplayName: undefined,
  hasCheckedProfile: false,
  hasCheckedSignin: false,
}

/** Who is signed in, and whether the services answer. It holds no tokens. */
export const useSigninStore = create<SigninState>(() => ({
  ...signedOut,
  cliLoginRequested: undefined,
  isOnline: true,
}))

useSigninStore.subscribe(() => sendLocalCommand('refreshCommandStates'))

/** For all that is kept of one user: the next must not get it. */
export const whenSignedOut = (forget: () => void) =>
  useSigninStore.subscribe((state, previous) => {
    if (previous.isSignedIn && !state.isSignedIn) forget()
  })

function act(name: string, change: Partial<SigninState>) {
  console.info(`Signin action: ${name}`)
  useSigninStore.setState(change)
}

export const onSignIn = () => act('onSignIn', { isSignedIn: true, hasCheckedSignin: true })
export const onSignOut = () => act('onSignOut', signedOut)
export const onHasCheckedSignin = () => act('onHasCheckedSignin', { hasCheckedSignin: true })

export const setUserProfile = ({ profileImageUrl, displayName }: UserProfile) =>
  act('setUserProfile', {
    userProfileImageUrl: profileImageUrl,
    userProfileDisplayName: displayName,
    hasCheckedProfile: true,
  })

export function setIsOnline(isOnline: boolean) {
  console.info('Signin action: setIsOnline', isOnline)
  if (isOnline !== useSigninStore.getState().isOnline) useSigninStore.setState({ isOnline })
}

export const setCliLoginRequested = (cliLoginRequested: boolean) =>
  useSigninStore.setState({ cliLoginRequested })
