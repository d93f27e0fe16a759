// What has to be so before actions may run.
import { ACTION_IDS } from '../../../cli/actionCatalog'
import type { Invocation } from '../../../cli/invocation'
import { setCliLoginRequested, useSigninStore } from '../../foundation/cloud/signIn/useSigninStore'
import { sleep } from '../../foundation/tasks/scheduling'
import { whenState } from '../../foundation/tasks/whenState'
import { strings } from '../../resources/strings'
import {
  getShownProgress,
  getUiOptionsState,
  type UiOptionsState,
  useUiOptionsStore,
} from '../../stores/useUiOptionsStore'

/** A line may arrive while the start still tries the stored tokens. */
export const waitForSignInCheck = () => whenState(useSigninStore, state => state.hasCheckedSignin)

export function getCliAuthenticationError(needsNetwork = false): string | null {
  const { isSignedIn, isOnline } = useSigninStore.getState()
  if (!isSignedIn) return strings.errorMessage.cliRequiresSignIn
  return needsNetwork && !isOnline ? strings.errorMessage.offline : null
}

/** Progress is waited for: it closes by itself. */
export async function isBlockedByDialog(toleratesSignIn = false): Promise<boolean> {
  await waitForProgressModalToClose()
  const { blockingModalsVisible, signInModalVisible } = getUiOptionsState()
  return blockingModalsVisible > (toleratesSignIn && signInModalVisible ? 1 : 0)
}

/** One that shows a failure stays until the user closes it, like any dialog. */
function showsNoWork(state: UiOptionsState): boolean {
  const { isVisible, didFail } = getShownProgress(state)
  return !isVisible || didFail
}

async function waitForProgressModalToClose(): Promise<void> {
  while (!showsNoWork(getUiOptionsState())) {
    await whenState(useUiOptionsStore, showsNoWork)
    // It counts as a dialog until the page has been drawn without it.
    await sleep(0)
  }
}

/** In a line that signs in, each of the other actions is checked when its turn has come. Throws. */
export async function checkActionBesideLogin({ id }: Invocation): Promise<void> {
  if (id === ACTION_IDS.LOGIN) return setCliLoginRequested(true)
  const error = getCliAuthenticationError(true)
  if (error) throw new Error(error)
  if (await isBlockedByDialog(true)) throw new Error(strings.errorMessage.cliBlockedByDialog)
}
