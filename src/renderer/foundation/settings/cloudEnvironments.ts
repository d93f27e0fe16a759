import { authCallbackUri, logoutRedirectUri, scopes } from '../../../protocols/signIn'
import type { Deployment, LocalService } from '../cloud/deployment'
import { applyEnvironment, applyLocalOverrides } from './environmentValues'
import { Settings } from './Settings'

export { authCallbackPath, logoutAuthCallbackPath, logoutRedirectUri } from '../../../protocols/signIn'

export function applyDeployment(deployment: Deployment) {
  Settings.deployment = deployment
  updateEnvironment(Settings.environment)
}

/** "dev", "stage" or "live" */
export const updateEnvironment = (name: string) => applyEnvironment(Settings, name)

export const applyLocalEnvironmentOverrides = () => applyLocalOverrides(Settings)

export function toggleLocalEnvironmentOverride(key: LocalService) {
  const overrides = Settings.localEnvironmentOverrides
  Settings.localEnvironmentOverrides = { ...overrides, [key]: !overrides[key] }
  updateEnvironment(Settings.environment)
}

// The landing page expects the launch address as written, not escaped.
export const getRedirectUri = () =>
  new URL(`login-complete?launchUrl=${authCallbackUri}`, Settings.authLandingBaseUrl).href

export const getOauthTokenUrl = () => new URL('oauth/token', Settings.stsBaseUrl).href

export const getAuthenticationURL = (signUp: boolean, codeChallenge: string) =>
  buildSignInAddress('authorize', {
    response_type: 'code',
    client_id: Settings.oAuthClientId,
    code_challenge: codeChallenge,
    code_challenge_method: 'S256',
    redirect_uri: getRedirectUri(),
    scope: scopes.join(' '),
    audience: Settings.deployment.auth0Audience,
    screen_hint: signUp ? 'signup' : 'login',
  })

export const getLogoutUrl = () =>
  buildSignInAddress('v2/logout', { client_id: Settings.oAuthClientId, returnTo: logoutRedirectUri })

function buildSignInAddress(path: string, query: Record<string, string>): string {
  const address = new URL(path, Settings.stsBaseUrl)
  address.search = new URLSearchParams(query).toString()
  return address.href
}
