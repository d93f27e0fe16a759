import { afterAll, expect, onTestFinished, test } from 'vitest'
import { parseDeployment } from '../../foundation/cloud/deploymentFile'
import { auth_service_default } from '../../foundation/cloud/signIn/authService'
import { readToken, storeToken } from '../../foundation/cloud/signIn/storedTokens'
import { useSigninStore } from '../../foundation/cloud/signIn/useSigninStore'
import { startOAuthServer } from '../../foundation/cloud/testing/startOAuthServer'
import { applyDeployment } from '../../foundation/settings/cloudEnvironments'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { checkSignin } from './checkSignin'

const server = await startOAuthServer()
applyDeployment(parseDeployment(server.deployment))
afterAll(server.stop)

const TEST_ACCESS_TOKEN = `e30.${btoa('{}')}.`

test.each([
  { what: 'a stored token', isSignedIn: true, refreshes: 1 },
  {
    what: 'other scopes than are needed',
    claims: { scope: 'offline_access' },
    refreshes: 1,
    isCleared: true,
  },
  { what: 'a login on the command line', isCliLogin: true },
  { what: 'a test token', environment: { TEST_ACCESS_TOKEN, VERBOLO_E2E_TESTS: '1' }, isSignedIn: true },
  { what: 'a test token outside a test', environment: { TEST_ACCESS_TOKEN }, isSignedIn: true, refreshes: 1 },
])('a start with $what', async ({ claims, environment, isCliLogin = false, ...expected }) => {
  const { isSignedIn = false, refreshes = 0, isCleared = false } = expected
  onTestFinished(installNodeTestShim({ environment }).dispose)
  await auth_service_default.logoutLocally()
  await storeToken('refresh', 'stored')
  Object.assign(server, { claims, grants: [] })

  await checkSignin(isCliLogin)
  expect(useSigninStore.getState()).toMatchObject({ hasCheckedSignin: true, isSignedIn })
  expect(server.grants).toHaveLength(refreshes)
  expect((await readToken('refresh')) === undefined).toBe(isCleared)
})
