import { sign, verify } from 'hono/jwt'
import { builtInRegistration } from '../../protocols/signIn'

const kinds = {
  user: { audience: builtInRegistration.audience, lifetimeInSeconds: 12 * 3600 },
  transcription: { audience: 'transcription', lifetimeInSeconds: 3600 },
}
export type TokenKind = keyof typeof kinds

/** Signs and checks JSON Web Tokens. The key outlives this process, so they stay good when it is started again. */
export class Tokens {
  private readonly key: string

  constructor(key: string) {
    this.key = key
  }

  /** `expiresAt` is in seconds since 1970. */
  async issue(kind: TokenKind, claims: Record<string, string> = {}) {
    const { audience, lifetimeInSeconds } = kinds[kind]
    const expiresAt = Math.floor(Date.now() / 1000) + lifetimeInSeconds
    const token = await sign(
      { ...claims, aud: audience, exp: expiresAt, jti: crypto.randomUUID() },
      this.key,
      'HS256',
    )
    return { token, expiresAt }
  }

  isValid(token: string, kind: TokenKind): Promise<boolean> {
    // The library's errors quote the token: they go nowhere.
    return verify(token, this.key, { alg: 'HS256', aud: kinds[kind].audience }).then(
      () => true,
      () => false,
    )
  }
}
