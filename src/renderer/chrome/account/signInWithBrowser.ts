import { AuthenticationError, isCanceledSignIn } from '../../foundation/cloud/signIn/AuthenticationError'
import { auth_service_default } from '../../foundation/cloud/signIn/authService'
import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import { strings } from '../../resources/strings'

/** Ends when the user is signed in, has cancelled, or has read what went wrong. */
export async function signInWithBrowser(createNewAccount: boolean): Promise<void> {
  try {
    await auth_service_default.startAuthentication(createNewAccount)
  } catch (error) {
    if (isCanceledSignIn(error)) return
    console.error('Unable to sign in', error)
    const { issueContactingSignInTitle, forbiddenSignInMessage } = strings.errorMessage
    await (error instanceof AuthenticationError
      ? showErrorDialog(error.message, issueContactingSignInTitle)
      : showErrorDialog(forbiddenSignInMessage))
  }
}
