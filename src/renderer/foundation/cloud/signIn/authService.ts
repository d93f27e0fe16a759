import { strings } from '../../../resources/strings'
import { sendCommand } from '../../commands/commandBus'
import { minuteInMilliseconds } from '../../constants'
import { getLogoutUrl } from '../../settings/cloudEnvironments'
import { Settings } from '../../settings/Settings'
import { AuthenticationError, isCanceledSignIn } from './AuthenticationError'
import { BrowserSignIn } from './BrowserSignIn'
import { accessTokenWillBeExpiredIn, haveScopesChanged, isUsable } from './claims'
import { type AuthInfo, Session } from './Session'
import { setPassword } from './storedTokens'
import { TokenRefresh } from './TokenRefresh'
import { onSignOut, setCliLoginRequested } from './useSigninStore'

export interface AccessToken {
  token: string
  /** When it expires, in seconds since 1970. */
  expirationInSeconds: number
}

const refreshMarginInMinutes = 1
export const CLI_LOGIN_AUTHENTICATION_TIMEOUT_IN_MS = 10 * minuteInMilliseconds

/** The first file to read here: it leads to the session, its refresh and the sign-in in the browser. */
export function createAuthService() {
  const session = new Session()
  const refresh = new TokenRefresh(session, () => browser.isWaiting)
  const browser: BrowserSignIn = new BrowserSignIn(session, refresh)
  const hasUsableAccessToken = () => isUsable(session.claims)

  /** Good for another minute at least, unless the service can't be reached. */
  async function getAccessToken(): Promise<AccessToken> {
    if (!session.accessToken || !session.claims) {
      onSignOut()
      throw new Error('User is not logged in')
    }
    const isForced = Settings.debugAlwaysRefreshAccessToken
    if (isForced) console.warn('debugAlwaysRefreshAccessToken is enabled, refreshing access token')
    if (isForced || accessTokenWillBeExpiredIn(session.claims, refreshMarginInMinutes)) await refresh.run()
    if (session.claims?.exp === undefined) throw new Error('Unable to detect access token expiration')
    return { token: session.accessToken, expirationInSeconds: session.claims.exp }
  }

  function getAuthInfo(): AuthInfo {
    if (!session.authInfo) throw new Error('User is not logged in')
    return session.authInfo
  }

  async function logout() {
    browser.cancel()
    await session.logoutLocally()
    setCliLoginRequested(false)
    sendCommand('openExternal', getLogoutUrl())
  }

  /** For the command line: opens the browser only where the stored tokens don't do. */
  async function login() {
    try {
      if (browser.isWaiting) return await signInForCommandLine()
      if (await resumeSession()) return
      const earlierRefresh = refresh.running
      await (earlierRefresh ? raceAgainst(earlierRefresh) : signInForCommandLine())
    } catch (error) {
      throw error instanceof AuthenticationError
        ? error
        : new Error(strings.errorMessage.forbiddenSignInMessage)
    }
  }

  const signInForCommandLine = () => browser.start(false, CLI_LOGIN_AUTHENTICATION_TIMEOUT_IN_MS)

  async function resumeSession(): Promise<boolean> {
    if (!session.claims || !session.refreshToken) {
      await session.initializeTokens().catch(error => {
        if (isCanceledSignIn(error)) throw error
      })
    }
    if (!hasUsableAccessToken() && !refresh.running) {
      if (session.refreshToken) await refresh.run().catch(() => {})
      else if (session.accessToken) await session.logoutLocally()
    }
    return hasUsableAccessToken()
  }

  async function raceAgainst(earlierRefresh: Promise<void>) {
    const signIn = signInForCommandLine()
    const refreshHasWon = await Promise.race([
      signIn.then(() => false),
      earlierRefresh.then(hasUsableAccessToken, () => false),
    ])
    if (!refreshHasWon) return signIn
    browser.cancel()
    await signIn.catch(() => {})
  }

  return {
    getAccessToken,
    getAuthInfo,
    /** Signs in from the credential store where nobody is yet. */
    refreshTokens: () => refresh.run(),
    isCurrentAccessToken: (token: string) => token === session.accessToken,
    haveRequiredScopesChanged: () => haveScopesChanged(session.claims),
    processAccessToken: (token: string) => session.processAccessToken(token),
    startAuthentication: (launchSignup: boolean, timeoutInMilliseconds?: number) =>
      browser.start(launchSignup, timeoutInMilliseconds),
    cancelAuthentication: (error?: Error) => browser.cancel(error),
    loadTokens: (callback: URL, verifier: string) => browser.loadTokens(callback, verifier),
    login,
    logout,
    logoutLocally: (invalidateAuthentication?: boolean) => session.logoutLocally(invalidateAuthentication),
    setPassword,
    clearAccessToken: () => session.clearAccessToken(),
    clearRefreshToken: () => session.clearRefreshToken(),
  }
}

/** A page has one signed-in user. */
export const auth_service_default = createAuthService()
