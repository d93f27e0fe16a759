import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import { getMicrophoneAccessStatus } from '../../foundation/messages/systemRequests'
import { isE2eTestMode } from '../../foundation/system/environment'
import { strings } from '../../resources/strings'

/** Where the system doesn't tell, or hasn't asked yet, opening the microphone will show. */
export async function requestMicAccess(): Promise<boolean> {
  if (isE2eTestMode()) return true
  const status = await getMicrophoneAccessStatus()
  return status !== 'denied' && status !== 'restricted'
}

export const showNoMicError = () =>
  showErrorDialog(strings.errorMessage.noMicPermissionMessage, strings.errorMessage.noMicPermissionTitle)

/** Tells the user when there is none. */
export async function checkMicAccess(): Promise<boolean> {
  if (await requestMicAccess()) return true
  void showNoMicError()
  return false
}
