/** A sign-in that has failed, with a message for the user. Callers stay silent on one that was cancelled. */
export class AuthenticationError extends Error {
  override readonly name = 'AuthenticationError'
  readonly isCanceled: boolean

  constructor(message: string, isCanceled = false) {
    super(message)
    this.isCanceled = isCanceled
  }
}

export const createCanceledError = () => new AuthenticationError('Sign-in was canceled.', true)

export const isCanceledSignIn = (error: unknown) => error instanceof AuthenticationError && error.isCanceled
