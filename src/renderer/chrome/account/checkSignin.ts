import { auth_service_default } from '../../foundation/cloud/signIn/authService'
import { onHasCheckedSignin, onSignIn } from '../../foundation/cloud/signIn/useSigninStore'
import { isE2eTestMode } from '../../foundation/system/environment'
import { getEnvVar } from '../../foundation/system/nodeShim'

/** Signs in silently where the stored tokens allow it. Either way the check counts as done afterwards. */
export async function checkSignin(isCliLoginRequested: boolean): Promise<void> {
  // The command line's login does all that by itself.
  if (isCliLoginRequested) return onHasCheckedSignin()
  try {
    const testToken = isE2eTestMode() && getEnvVar('TEST_ACCESS_TOKEN')
    if (testToken) {
      auth_service_default.processAccessToken(testToken)
      return onSignIn()
    }
    await auth_service_default.refreshTokens()
    if (auth_service_default.haveRequiredScopesChanged()) {
      await auth_service_default.logoutLocally()
      throw new Error('User does not have required scopes. Logging out.')
    }
  } catch (error) {
    onHasCheckedSignin()
    console.info('User not logged in ', error)
  }
}
