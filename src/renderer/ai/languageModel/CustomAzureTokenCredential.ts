import type { AccessToken } from '../../foundation/cloud/signIn/authService'

/** The signed-in user's token for one operation, its retry included. */
export class CustomAzureTokenCredential {
  // Private in earnest, so that no log shows it.
  readonly #accessToken: AccessToken

  constructor(accessToken: AccessToken) {
    this.#accessToken = accessToken
  }

  getToken(): { token: string; expiresOnTimestamp: number } {
    const { token, expirationInSeconds } = this.#accessToken
    return { token, expiresOnTimestamp: expirationInSeconds * 1000 }
  }
}
