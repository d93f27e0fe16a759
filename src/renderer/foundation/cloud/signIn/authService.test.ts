/*
 * Runs the sign-in service against an OAuth server started for these tests, with the credential
 * store and the messenger taken from the node shim. `signIn` plays both sides: it starts the
 * authentication and answers the opened address as the browser would. `server.grants` lists the
 * token requests that arrived, which shows whether a refresh or a browser was used. `restartPage`
 * replaces the service but keeps the stored tokens, as a reload of the page does.
 */
import { createHash } from 'node:crypto'
import { afterAll, afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sendLocalCommand } from '../../commands/commandBus'
import { applyDeployment, getAuthenticationURL } from '../../settings/cloudEnvironments'
import { installNodeTestShim } from '../../testing/nodeTestShim'
import { parseDeployment } from '../deploymentFile'
import { ResponseError } from '../http'
import { makeCallWithNvxAuthToken } from '../httpService'
import { startOAuthServer } from '../testing/startOAuthServer'
import { auth_service_default, createAuthService } from './authService'
import { readToken } from './storedTokens'
import { onSignOut, useSigninStore } from './useSigninStore'

const server = await startOAuthServer()
applyDeployment(parseDeployment(server.deployment))
const issue = 'The was an issue signing in. Please try again.'
const canceled = { message: 'Sign-in was canceled.', isCanceled: true }

let shim: ReturnType<typeof installNodeTestShim>
let auth: ReturnType<typeof createAuthService>
let opened: string[]

beforeEach(() => {
  shim = installNodeTestShim()
  opened = []
  shim.messenger.answer('openExternal', address => opened.push(address))
  // One server serves the whole file, so what a test has changed on it is set back here.
  Object.assign(server, { claims: {}, status: 200, grants: [] })
  restartPage()
})
afterEach(() => {
  auth.cancelAuthentication()
  vi.useRealTimers()
  vi.restoreAllMocks()
  shim.dispose()
})
afterAll(server.stop)

function restartPage() {
  auth = createAuthService()
  // The signed-in state lives outside the service and would otherwise survive the restart.
  onSignOut()
}

/**
 * Counts for the tokens that the server issues afterwards, so it is called before the sign-in or
 * refresh in question.
 */
const expireIn = (seconds: number) =>
  Object.assign(server.claims, { exp: Math.floor(Date.now() / 1000) + seconds })
const readStored = async () => [await readToken('access'), await readToken('refresh')].filter(Boolean)
const isSignedIn = () => useSigninStore.getState().isSignedIn

async function answerInBrowser(query?: string) {
  // The address arrives some time after the start. Taking it out of the list lets the next sign-in
  // wait for its own.
  await vi.waitFor(() => expect(opened).toHaveLength(1))
  const callback = new URL(await server.authorize(opened.pop()!))
  // Replaces the whole query, the real code included. Without an argument the server's own code is
  // kept.
  if (query !== undefined) callback.search = query
  sendLocalCommand('onSigninCallback', callback)
}
const signIn = (query?: string) => Promise.all([auth.startAuthentication(false), answerInBrowser(query)])

test('two who sign in share one browser; the next start refreshes silently, and a logout leaves nothing', async () => {
  await expect(auth.refreshTokens()).rejects.toThrow('no refresh token found')
  await Promise.all([auth.startAuthentication(true), signIn()])
  expect(auth.getAuthInfo()).toEqual({ norvaneId: 'id-1', email: 'zoë@example.com' })
  const first = await readStored()

  restartPage()
  // The tokens are in the store, but a new page has none in memory until a refresh has read them.
  await expect(auth.getAccessToken()).rejects.toThrow('User is not logged in')
  await Promise.all([auth.refreshTokens(), auth.refreshTokens()])
  expect(server.grants).toEqual(['authorization_code', 'refresh_token'])
  expect([isSignedIn(), auth.haveRequiredScopesChanged()]).toEqual([true, false])
  // Two tokens before and two after, all different: the refresh has replaced both.
  expect(new Set([...first, ...(await readStored())]).size).toBe(4)

  await auth.logout()
  expect([isSignedIn(), await readStored()]).toEqual([false, []])
  expect(shim.messenger.sent).toContainEqual(['openExternal', expect.stringContaining('/v2/logout?')])
})

test('a code is traded for tokens also while no sign-in waits', async () => {
  const verifier = 'v'.repeat(43)
  const address = getAuthenticationURL(false, createHash('sha256').update(verifier).digest('base64url'))
  await auth.loadTokens(new URL(await server.authorize(address)), verifier)
  expect([isSignedIn(), (await readStored()).length]).toEqual([true, 2])
})

test('many requests that are refused at once cause one refresh', async () => {
  // `makeCallWithNvxAuthToken` is handed no service, so this test signs in with the shared one
  // instead of its own.
  auth = auth_service_default
  await signIn()
  const { token: retired } = await auth.getAccessToken()
  const call = () =>
    makeCallWithNvxAuthToken(async token => {
      // Refuses just the old token, as a service would. The twenty calls must all end with the
      // same new one.
      if (token === retired) throw new ResponseError('https://service.example', 401)
      return token
    })
  const tokens = await Promise.all(Array.from({ length: 20 }, call))
  expect(new Set(tokens).size).toBe(1)
  expect(server.grants).toEqual(['authorization_code', 'refresh_token'])
})

test.each([
  [59, 2],
  [61, 1],
])('a token with %i seconds left makes %i requests in all', async (seconds, count) => {
  expireIn(3600)
  await signIn()
  const { expirationInSeconds } = await auth.getAccessToken()
  // The clock is set to 59 or 61 seconds before the expiry. With 59 left the token is renewed
  // ahead of time, with 61 it is still used. Other timers stay real, since the server is really
  // asked.
  vi.useFakeTimers({ toFake: ['Date'], now: 1000 * (expirationInSeconds - seconds) })
  await auth.getAccessToken()
  expect(server.grants).toHaveLength(count)
})

test.each([
  [23, new TypeError('Failed to fetch'), true],
  [25, new TypeError('Failed to fetch'), false],
  [0, Object.assign(new Error('Timeout'), { code: 'ETIMEDOUT' }), false],
])(
  '%i hours after the expiry, a refresh that ends with %s keeps the session: %s',
  async (hours, error, keeps) => {
    // The token has already expired when it is issued. At 23 hours an unreachable service is
    // forgiven, at 25 the day is over, and a time-out ends the session even at 0.
    expireIn(-hours * 3600)
    await signIn()
    restartPage()
    // Set after the sign-in, which still needs the real server.
    vi.spyOn(globalThis, 'fetch').mockRejectedValue(error)
    expect(await auth.refreshTokens().catch(failure => failure)).toBe(keeps ? undefined : error)
    expect([isSignedIn(), (await readStored()).length]).toEqual([keeps, keeps ? 2 : 0])
  },
)

test.each([
  ['error=access_denied', 200, canceled],
  ['error=server_error&code=1', 200, { message: issue, isCanceled: false }],
  ['code=', 200, { message: issue, isCanceled: false }],
  ['code=guessed', 200, { status: 400 }],
  [undefined, 403, { message: issue, isCanceled: false }],
])('the callback "%s" with the answer %i signs nobody in', async (query, status, error) => {
  // The row without a query keeps its valid code, so there it is the 403 to the trade that fails.
  // In the second row the error counts although a code is present.
  server.status = status
  await expect(signIn(query)).rejects.toMatchObject(error)
  expect([isSignedIn(), await readStored()]).toEqual([false, []])
})

test.each([
  ['a cancel of the sign-in', () => signIn(), () => auth.cancelAuthentication()],
  ['a logout in the sign-in', () => signIn(), () => auth.logout()],
  ['a logout in a refresh', () => auth.refreshTokens(), () => auth.logout()],
])('%s, between the writes of the two tokens, leaves neither', async (what, start, interrupt) => {
  // A refresh needs stored tokens, and they must be written before the spy below catches the first
  // write.
  if (what.includes('refresh')) await signIn()
  const { setPassword } = shim.keyring
  const interrupted = Promise.withResolvers<unknown>()
  vi.spyOn(shim.keyring, 'setPassword').mockImplementationOnce(async (...entry) => {
    // Handed on without waiting for it: a logout waits for the lock that this very write holds,
    // and both would hang.
    interrupted.resolve(interrupt())
    await setPassword(...entry)
  })
  await expect(start()).rejects.toMatchObject(canceled)
  await interrupted.promise
  // A cancel rejects the sign-in at once, while the write and the clearing after it are still
  // going on. Hence the polling.
  await expect.poll(readStored).toEqual([])
  await expect(auth.refreshTokens()).rejects.toThrow('no refresh token found')
  expect(isSignedIn()).toBe(false)
})

test('a sign-in ends for all at the time-out of one, or when no browser opens; a late callback does nothing', async () => {
  const outcomes = await Promise.allSettled([
    auth.startAuthentication(false),
    auth.startAuthentication(false, 1),
  ])
  const reason = { message: 'Sign-in timed out. Please try again.', isCanceled: false }
  expect(outcomes).toMatchObject([{ reason }, { reason }])
  // The address from the sign-in that timed out is answered now. Its handler is gone, so no grant
  // reaches the server.
  await answerInBrowser()

  shim.messenger.answer('openExternal', () => Promise.reject(new Error('No browser')))
  await expect(auth.startAuthentication(false)).rejects.toThrow('Unable to open the sign-in browser')
  expect(server.grants).toEqual([])
})

test("the command line's login opens the browser only where neither token does", async () => {
  expireIn(-1)
  await Promise.all([auth.login(), answerInBrowser()])
  server.claims = {}
  // The first round finds an expired access token and refreshes it, the second finds the new one
  // good. Together with the browser's code that makes two grants.
  for (const _ of ['expired', 'good']) {
    restartPage()
    await auth.login()
  }
  expect(server.grants).toEqual(['authorization_code', 'refresh_token'])

  server.claims = { scope: 'offline_access' }
  await auth.refreshTokens()
  server.status = 500
  // `answerInBrowser` ends only when an address was opened, so the login has turned to the browser
  // again before it fails.
  await expect(Promise.all([auth.login(), answerInBrowser()])).rejects.toThrow(issue)
})

test('a refresh that was already running may win against the login in the browser', async () => {
  expireIn(-1)
  await signIn()
  server.claims = {}
  await Promise.all([auth.refreshTokens(), auth.login()])
  // The one address left is that of the login, which nobody answered: the login ended through the
  // refresh.
  expect([opened.length, isSignedIn(), (await readStored()).length]).toEqual([1, true, 2])
})
