import { scopes } from '../../../../protocols/signIn'
import { minuteInMilliseconds, secondInMilliseconds } from '../../constants'

export interface Claims {
  /** Seconds since 1970. */
  readonly exp?: number
  readonly scope?: string
  readonly [name: string]: unknown
}

/** Reads a JSON Web Token. Its signature is the services' business. */
export function decodeClaims(token: string): Claims {
  try {
    const payload = atob(token.split('.')[1]!.replaceAll('-', '+').replaceAll('_', '/'))
    const claims = JSON.parse(
      new TextDecoder().decode(Uint8Array.from(payload, letter => letter.charCodeAt(0))),
    )
    if (typeof claims === 'object' && claims) return claims
  } catch {
    // The parser's own error would quote the token.
  }
  throw new Error('The access token can’t be decoded')
}

/** Negative minutes ask whether it expired longer ago than that. */
export function accessTokenWillBeExpiredIn(claims: Claims | undefined, minutes: number): boolean {
  if (claims?.exp === undefined) throw new Error('Invalid access token when checking age')
  return claims.exp * secondInMilliseconds < Date.now() + minutes * minuteInMilliseconds
}

export function haveScopesChanged(claims: Claims | undefined): boolean {
  if (claims && claims.scope === undefined) throw new Error('The access token names no scopes')
  const granted = claims?.scope?.split(' ') ?? []
  return granted.length !== scopes.length || scopes.some(scope => !granted.includes(scope))
}

export function isUsable(claims: Claims | undefined): boolean {
  try {
    return !accessTokenWillBeExpiredIn(claims, 0) && !haveScopesChanged(claims)
  } catch {
    return false
  }
}
