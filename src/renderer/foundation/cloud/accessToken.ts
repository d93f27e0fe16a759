export interface AccessToken {
  token: string
  expirationInSeconds: number
}

/** Gives a token that is still valid for at least a minute, or fails with a text for the user. */
export type AccessTokenSource = () => Promise<AccessToken>

let source: AccessTokenSource | undefined

/** The token of the person who is signed in. It is never logged or stored outside the credential store. */
export async function getAccessToken(): Promise<AccessToken> {
  if (!source) throw new Error('User is not logged in')
  return source()
}

/** The place where the sign-in service plugs in. The returned function takes it out again. */
export function installAccessTokenSource(newSource: AccessTokenSource): () => void {
  source = newSource
  return () => {
    if (source === newSource) source = undefined
  }
}
