import { hash } from 'node:crypto'
import {
  authCallbackUri,
  builtInRegistration,
  getClaimNames,
  logoutRedirectUri,
  scopes,
  type TokenAnswer,
} from '../../protocols/signIn'
import { readJson } from '../frame/bodies'
import { isSameSecret } from '../frame/isSameSecret'
import { Refusal } from '../frame/Refusal'
import type { Service } from '../frame/Service'
import { showPage } from '../frame/showPage'
import { createSecret } from '../host/ServicesSetup'

const { clientId, claimNamespace } = builtInRegistration
const withoutToken = { access: 'anyone', maxBytes: 4096 } as const

const unknownSignInPage = {
  title: 'This sign-in is over',
  paragraphs: ['Verbolo isn’t waiting for it. Choose “Sign In” in Verbolo to start another.'],
}

/**
 * OAuth 2 with PKCE for the one person at this computer. No password is asked: what proves who signs in is the
 * challenge that the application has announced, and the verifier that only its page knows.
 */
export const signInService: Service = (routes, { origin, account, tokens, getAnnouncedChallenge }) => {
  const redirectUri = `${origin}/login-complete?launchUrl=${authCallbackUri}`
  let grant: { challenge: string; code: string; isUsed: boolean } | undefined

  routes.get(
    '/authorize',
    call => {
      const query = call.req.query()
      const challenge = getAnnouncedChallenge()
      const isAnnounced =
        challenge !== undefined &&
        isSameSecret(query.code_challenge, challenge) &&
        query.code_challenge_method === 'S256' &&
        query.response_type === 'code' &&
        query.client_id === clientId &&
        query.redirect_uri === redirectUri
      if (!isAnnounced) return showPage(call, unknownSignInPage, 400)
      if (grant?.challenge !== challenge) grant = { challenge, code: createSecret(), isUsed: false }
      return grant.isUsed
        ? showPage(call, unknownSignInPage, 400)
        : call.redirect(`${redirectUri}&code=${grant.code}`)
    },
    withoutToken,
  )

  routes.get(
    '/login-complete',
    call => {
      const { launchUrl, code } = call.req.query()
      if (launchUrl !== authCallbackUri || !grant || !isSameSecret(code, grant.code)) {
        return showPage(call, unknownSignInPage, 400)
      }
      const paragraphs = ['Let the browser open Verbolo to finish. Then you can close this page.']
      return showPage(call, { title: 'Signing in', paragraphs, launchUrl: `${launchUrl}?code=${grant.code}` })
    },
    withoutToken,
  )

  routes.get(
    '/v2/logout',
    call =>
      showPage(call, {
        title: 'You are signed out',
        paragraphs: ['You can close this page.'],
        launchUrl: call.req.query('returnTo') === logoutRedirectUri ? logoutRedirectUri : undefined,
      }),
    withoutToken,
  )

  routes.post(
    '/oauth/token',
    async call => {
      const request = await readJson<Record<string, string>>(call)
      if (request.client_id !== clientId || !redeem(request)) throw new Refusal(400, 'invalid_grant')
      const claims = getClaimNames(claimNamespace)
      const { token } = await tokens.issue('user', {
        [claims.norvaneId]: account.id,
        [claims.email]: `${account.loginName}@localhost`,
        scope: scopes.join(' '),
      })
      const answer: TokenAnswer = { access_token: token, refresh_token: account.refreshToken }
      return call.json({ ...answer, token_type: 'Bearer' })
    },
    withoutToken,
  )

  function redeem(request: Record<string, unknown>): boolean {
    if (request.grant_type === 'refresh_token')
      return isSameSecret(request.refresh_token, account.refreshToken)
    if (request.grant_type !== 'authorization_code' || !grant || grant.isUsed) return false
    grant.isUsed =
      isSameSecret(request.code, grant.code) &&
      request.redirect_uri === redirectUri &&
      isSameSecret(hash('sha256', String(request.code_verifier), 'base64url'), grant.challenge)
    return grant.isUsed
  }
}
