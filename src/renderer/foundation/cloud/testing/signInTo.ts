import type { TestServices } from '../../../../services/testing/startTestServices'
import { applyDeployment } from '../../settings/cloudEnvironments'
import { createBuiltInDeployment } from '../deployment'
import { auth_service_default } from '../signIn/authService'
import { storeToken } from '../signIn/storedTokens'

/** Points the page's clients at these services and signs in, as a start does. Needs `installNodeTestShim`. */
export async function signInTo({ origin, account }: TestServices): Promise<void> {
  applyDeployment(createBuiltInDeployment(origin))
  await auth_service_default.logoutLocally()
  await storeToken('refresh', account.refreshToken)
  await auth_service_default.refreshTokens()
}
