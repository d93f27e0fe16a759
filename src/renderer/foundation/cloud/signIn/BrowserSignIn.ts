/*
 * Signs a person in through the external browser and hands the tokens to `Session`. `start` opens
 * the browser and waits for an outcome that its callers share; the command `onSigninCallback`
 * brings the address with the code, which `finish` passes to `loadTokens`. The attempt begun with
 * the browser goes along this whole path, so a cancel or a logout in between keeps late tokens
 * from being stored.
 */
import { strings } from '../../../resources/strings'
import { registerHandler, unregisterHandler } from '../../commands/commandBus'
import { statusCodes } from '../../constants'
import { invokableCommands } from '../../messages/requestNames'
import { invokeMainThread } from '../../messages/systemRequests'
import { getAuthenticationURL, getRedirectUri } from '../../settings/cloudEnvironments'
import { Settings } from '../../settings/Settings'
import { getNodeShimForCurrentThread } from '../../system/nodeShim'
import { ResponseError } from '../http'
import { reportErrorAsWarning } from '../reporting/reportErrorAsWarning'
import { AuthenticationError, createCanceledError } from './AuthenticationError'
import { isUsable } from './claims'
import { requestTokens } from './requestTokens'
import type { Attempt, Session } from './Session'
import type { TokenRefresh } from './TokenRefresh'

const codeVerifierBytes = 32

interface WaitingSignIn {
  readonly outcome: Promise<void>
  fail(error: unknown): void
}

/** The authorization-code grant with PKCE, in the person's own browser. There is one at a time. */
export class BrowserSignIn {
  private waiting: WaitingSignIn | undefined
  private readonly session: Session
  private readonly refresh: TokenRefresh

  constructor(session: Session, refresh: TokenRefresh) {
    this.session = session
    this.refresh = refresh
  }

  get isWaiting(): boolean {
    return this.waiting !== undefined
  }

  /** Joins one that is waiting already; the time-out then ends it for all. */
  async start(launchSignup: boolean, timeoutInMilliseconds?: number): Promise<void> {
    // Runs without a wait before it, so a second caller finds the first one's sign-in. That
    // caller's `launchSignup` then has no effect.
    this.waiting ??= this.openBrowser(launchSignup)
    const giveUp = () => this.cancel(new AuthenticationError('Sign-in timed out. Please try again.'))
    const timer = timeoutInMilliseconds ? setTimeout(giveUp, timeoutInMilliseconds) : undefined
    try {
      await this.waiting.outcome
    } finally {
      // A timer left running could cancel a later sign-in.
      clearTimeout(timer)
    }
  }

  cancel(error: Error = createCanceledError()) {
    if (!this.waiting) return
    // Attempts are called off before the waiting callers are told, so a trade that is still
    // running fails at its next check.
    this.session.callOffAttempts()
    this.refresh.forget()
    this.waiting.fail(error)
  }

  private openBrowser(launchSignup: boolean): WaitingSignIn {
    const { crypto } = getNodeShimForCurrentThread()
    // The address carries just the hash. The verifier stays here until the trade, where it proves
    // that both requests come from the same client.
    const verifier = crypto.randomBytes(codeVerifierBytes, 'base64url')
    const address = getAuthenticationURL(launchSignup, crypto.hash(verifier, 'sha256', 'base64url'))
    const attempt = this.session.beginAttempt()
    const { promise: outcome, resolve, reject } = Promise.withResolvers<void>()

    const stopWaiting = () => {
      unregisterHandler('onSigninCallback', takeCallback)
      // A cancelled sign-in can finish late, when a new one is already waiting; that one must
      // stay.
      if (this.waiting?.outcome === outcome) this.waiting = undefined
    }
    const fail = (error: unknown) => {
      stopWaiting()
      reject(error)
    }
    const takeCallback = registerHandler('onSigninCallback', (_event, callback: URL) => {
      // A code is good for one trade, so a second callback must not start another.
      unregisterHandler('onSigninCallback', takeCallback)
      // `stopWaiting` comes before `resolve`: whoever goes on after the sign-in finds `isWaiting`
      // false.
      this.finish(callback, verifier, attempt).then(stopWaiting).then(resolve, fail)
    })
    invokeMainThread(invokableCommands.openExternal, address).catch(() =>
      fail(new AuthenticationError('Unable to open the sign-in browser. Please try again.')),
    )
    return { outcome, fail }
  }

  private async finish(callback: URL, verifier: string, attempt: Attempt) {
    // A refresh that is under way may bring a usable token. Then the code isn't traded; if the
    // refresh fails, the trade goes ahead.
    await this.refresh.running?.catch(() => {})
    if (!isUsable(this.session.claims)) await this.loadTokens(callback, verifier, attempt)
  }

  /** Trades the code with which the browser has returned for the tokens. */
  async loadTokens({ searchParams }: URL, verifier: string, attempt = this.session.beginAttempt()) {
    const code = searchParams.get('code')
    // A refusal by the person counts as a cancel, about which callers stay silent.
    if (searchParams.get('error') === 'access_denied') throw createCanceledError()
    if (searchParams.has('error') || !code)
      throw new AuthenticationError(strings.errorMessage.forbiddenSignInMessage)
    try {
      const answer = await requestTokens({
        grant_type: 'authorization_code',
        client_id: Settings.oAuthClientId,
        code_verifier: verifier,
        code,
        redirect_uri: getRedirectUri(),
      })
      await this.session.storeAnswer(answer, 'code', attempt)
    } catch (error) {
      // Once called off, the attempt ends with the cancelled error and leaves the session to
      // whoever called it off. Otherwise the failed trade signs out whoever was signed in.
      attempt.check()
      await this.session.logoutLocally()
      throw await explain(error)
    }
  }
}

async function explain(error: unknown): Promise<unknown> {
  const { issueContactingSignInMessage, forbiddenSignInMessage } = strings.errorMessage
  const { code } = error as { code?: unknown }
  if (code === 'ETIMEDOUT' || code === 'EACCES') return new AuthenticationError(issueContactingSignInMessage)
  // Other errors pass unchanged, for example a status 400 for an unknown code. A 403 is reported
  // as a warning and gets a message for the user.
  if (!(error instanceof ResponseError && error.status === statusCodes.forbidden)) return error
  await reportErrorAsWarning(error)
  return new AuthenticationError(forbiddenSignInMessage)
}
