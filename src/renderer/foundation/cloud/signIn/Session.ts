import type { TokenAnswer } from '../../../../protocols/signIn'
import { Settings } from '../../settings/Settings'
import { clearUserId, setUserId } from '../analytics'
import { createCanceledError } from './AuthenticationError'
import { type Claims, decodeClaims } from './claims'
import { readToken, removeToken, storeToken } from './storedTokens'
import { onSignIn, onSignOut } from './useSigninStore'

export interface AuthInfo {
  readonly norvaneId: string
  readonly email: string
}

/** Work that waits. It is called off by a cancel or a logout, and finds that out after each wait. */
export interface Attempt {
  isCalledOff(): boolean
  /** Throws the cancelled error when it is. */
  check(): void
}

/** The tokens of the person who is signed in, in memory and in the credential store, and the order of their changes. */
export class Session {
  accessToken: string | undefined
  claims: Claims | undefined
  refreshToken: string | undefined
  authInfo: AuthInfo | undefined
  private authGeneration = 0
  private pendingLogoutCount = 0
  /** Ends when all who wait for the lock have had it. Tokens are never written and removed at the same time. */
  private authMutationLock: Promise<unknown> = Promise.resolve()
  private runningLoad: Promise<void> | undefined

  beginAttempt(): Attempt {
    const generation = this.authGeneration
    const isCalledOff = () => generation !== this.authGeneration
    return {
      isCalledOff,
      check() {
        if (isCalledOff()) throw createCanceledError()
      },
    }
  }

  callOffAttempts() {
    this.authGeneration++
    this.runningLoad = undefined
  }

  /** Takes up what the credential store holds, also an access token that has expired. */
  initializeTokens(): Promise<void> {
    if (this.runningLoad) return this.runningLoad
    const load = this.initializeTokensFromKeyring().finally(() => {
      if (this.runningLoad === load) this.runningLoad = undefined
    })
    this.runningLoad = load
    return load
  }

  /** Makes the token current. One that can't be decoded changes nothing. */
  processAccessToken(token: string) {
    const claims = decodeClaims(token)
    const { norvaneId, email } = Settings.deployment.auth0Claims
    const authInfo = { norvaneId: String(claims[norvaneId] ?? ''), email: String(claims[email] ?? '') }
    if (!this.authInfo) {
      console.info(`logged in as user: ${authInfo.norvaneId}`)
      setUserId(authInfo.norvaneId)
    }
    this.authInfo = authInfo
    this.claims = claims
    this.accessToken = token
  }

  /** After a refresh, an answer without a refresh token leaves the old one in force. */
  storeAnswer(answer: TokenAnswer, grant: 'code' | 'refresh', attempt: Attempt): Promise<void> {
    const replacesRefreshToken = grant === 'code' || Boolean(answer.refresh_token)
    return this.withLock(async () => {
      attempt.check()
      try {
        // The refresh token first: the service may have retired the old one, and only it brings the other back.
        if (replacesRefreshToken) await storeToken('refresh', answer.refresh_token)
        attempt.check()
        await storeToken('access', answer.access_token)
        attempt.check()
      } catch (error) {
        // Not `logoutLocally`, which would wait for this very lock.
        if (this.pendingLogoutCount === 0) await this.clearAuthenticationState()
        throw error
      }
      this.processAccessToken(answer.access_token)
      if (replacesRefreshToken) this.refreshToken = answer.refresh_token
      onSignIn()
    })
  }

  async logoutLocally(invalidateAuthentication = true) {
    if (invalidateAuthentication) this.callOffAttempts()
    this.pendingLogoutCount++
    try {
      await this.withLock(() => this.clearAuthenticationState())
    } finally {
      this.pendingLogoutCount--
    }
  }

  async clearAccessToken() {
    this.accessToken = undefined
    this.claims = undefined
    await removeToken('access')
  }

  async clearRefreshToken() {
    this.refreshToken = undefined
    await removeToken('refresh')
  }

  private async clearAuthenticationState() {
    await this.clearAccessToken()
    await this.clearRefreshToken()
    // In one step with the store: who sees a user signed in there can ask who it is.
    this.authInfo = undefined
    clearUserId()
    onSignOut()
  }

  private async initializeTokensFromKeyring() {
    const attempt = this.beginAttempt()
    while (this.pendingLogoutCount > 0) await this.withLock(attempt.check)
    const refreshToken = this.refreshToken ?? (await readToken('refresh'))
    attempt.check()
    if (!refreshToken) throw new Error('no refresh token found')
    const accessToken = this.accessToken ?? (await readToken('access'))
    await this.withLock(() => {
      attempt.check()
      this.refreshToken ??= refreshToken
      if (this.accessToken || !accessToken) return
      this.accessToken = accessToken
      try {
        this.processAccessToken(accessToken)
      } catch (error) {
        return console.error('Stored access token processing failed', error)
      }
      onSignIn()
    })
  }

  private withLock(change: () => void | Promise<void>): Promise<void> {
    const done = this.authMutationLock.then(change)
    this.authMutationLock = done.catch(() => {})
    return done
  }
}
