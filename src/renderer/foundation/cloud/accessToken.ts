import { type AccessToken, auth_service_default } from './signIn/authService'

/** Gives a token that is still valid for at least a minute, or fails with a text for the user. */
export type AccessTokenSource = () => Promise<AccessToken>

let standIn: AccessTokenSource | undefined

/** The token of the person who is signed in. It is never logged or stored outside the credential store. */
export const getAccessToken: AccessTokenSource = () => (standIn ?? auth_service_default.getAccessToken)()

/** For tests that need a token but no service. The returned function takes it out again. */
export function installAccessTokenSource(source: AccessTokenSource): () => void {
  standIn = source
  return () => {
    if (standIn === source) standIn = undefined
  }
}
