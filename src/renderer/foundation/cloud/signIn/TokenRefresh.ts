import { minutesInADay } from '../../constants'
import { Settings } from '../../settings/Settings'
import { accessTokenWillBeExpiredIn } from './claims'
import { requestTokens } from './requestTokens'
import type { Attempt, Session } from './Session'

/** The browser's words for a service that can't be reached at all. A time-out isn't that. */
const isConnectionFailure = (error: unknown) => error instanceof Error && error.message === 'Failed to fetch'

/** Trades the refresh token for a new access token: once, however many ask at the same time. */
export class TokenRefresh {
  running: Promise<void> | undefined
  private isOnTheWire = false
  private readonly session: Session
  private readonly isSignInWaiting: () => boolean

  constructor(session: Session, isSignInWaiting: () => boolean) {
    this.session = session
    this.isSignInWaiting = isSignInWaiting
  }

  run(): Promise<void> {
    if (this.running) return this.running
    const refresh = this.refreshTokensFromKeyring().finally(() => {
      if (this.running === refresh) this.running = undefined
    })
    this.running = refresh
    return refresh
  }

  /** For one that has been called off. While its request is on the wire it stays, so that there is never a second. */
  forget() {
    if (!this.isOnTheWire) this.running = undefined
  }

  private async refreshTokensFromKeyring() {
    const { session } = this
    const attempt = session.beginAttempt()
    await session.initializeTokens()
    attempt.check()
    this.isOnTheWire = true
    try {
      const answer = await requestTokens({
        grant_type: 'refresh_token',
        client_id: Settings.oAuthClientId,
        refresh_token: session.refreshToken!,
      })
      await session.storeAnswer(answer, 'refresh', attempt)
    } catch (error) {
      await this.handleFailure(error, attempt)
    } finally {
      this.isOnTheWire = false
    }
  }

  private async handleFailure(error: unknown, attempt: Attempt) {
    attempt.check()
    console.warn('Access token refresh failed', error)
    if (isConnectionFailure(error)) {
      // Whoever is offline goes on with the old token for a day.
      if (!accessTokenWillBeExpiredIn(this.session.claims, -minutesInADay)) return
      console.info('logging out')
    }
    await this.session.logoutLocally(!this.isSignInWaiting())
    throw error
  }
}
