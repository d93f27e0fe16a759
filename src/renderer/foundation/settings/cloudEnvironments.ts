import { auth0Audience, type localOverrideConfigs } from '../cloud/deployment'
import { scopes, uriSchemes } from '../constants'
import { applyEnvironment, applyLocalOverrides } from './environmentValues'
import { Settings } from './Settings'

/** Both are hosts of product addresses, by which the browser returns to the application. */
export const authCallbackPath = 'authcallback'
export const logoutAuthCallbackPath = 'logoutcallback'

/** "dev", "stage" or "live" */
export const updateEnvironment = (name: string) => applyEnvironment(Settings, name)

export const applyLocalEnvironmentOverrides = () => applyLocalOverrides(Settings)

export function toggleLocalEnvironmentOverride(key: keyof typeof localOverrideConfigs) {
  const overrides = Settings.localEnvironmentOverrides
  Settings.localEnvironmentOverrides = { ...overrides, [key]: !overrides[key] }
  updateEnvironment(Settings.environment)
}

// The landing page expects the launch address as written, not escaped.
export const getRedirectUri = () =>
  new URL(`login-complete?launchUrl=${uriSchemes.verbolo}://${authCallbackPath}`, Settings.authLandingBaseUrl)
    .href

export const logoutRedirectUri = `${uriSchemes.verbolo}://${logoutAuthCallbackPath}`

export const getOauthTokenUrl = () => new URL('oauth/token', Settings.stsBaseUrl).href

export const getAuthenticationURL = (signUp: boolean, codeChallenge: string) =>
  buildSignInAddress('authorize', {
    response_type: 'code',
    client_id: Settings.oAuthClientId,
    code_challenge: codeChallenge,
    code_challenge_method: 'S256',
    redirect_uri: getRedirectUri(),
    scope: scopes.join(' '),
    audience: auth0Audience,
    screen_hint: signUp ? 'signup' : 'login',
  })

export const getLogoutUrl = () =>
  buildSignInAddress('v2/logout', { client_id: Settings.oAuthClientId, returnTo: logoutRedirectUri })

function buildSignInAddress(path: string, query: Record<string, string>): string {
  const address = new URL(path, Settings.stsBaseUrl)
  address.search = new URLSearchParams(query).toString()
  return address.href
}
