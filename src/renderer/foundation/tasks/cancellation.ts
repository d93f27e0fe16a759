import { registerHandler, unregisterHandler } from '../commands/commandBus'
import { UserCanceledError } from './errors'

/**
 * A long operation is cancelled through an `AbortSignal`, its token, whose reason is `UserCanceledError`: what the
 * signal stops, a request of the browser included, fails with the very object that means the user cancelled.
 */
export type CancelToken = AbortSignal

/** For callers that offer no cancelling. */
export const neverCanceled: CancelToken = new AbortController().signal

/** Runs the callback once, at once when it is cancelled already. The returned function takes it back. */
export function onCancel(token: CancelToken, callback: () => void): () => void {
  if (token.aborted) {
    callback()
    return () => {}
  }
  token.addEventListener('abort', callback, { once: true })
  return () => token.removeEventListener('abort', callback)
}

/** Its token is cancelled by the command "cancel": by Escape, the menu, and the progress window's button. */
export class RegisteredCancelToken {
  private static readonly open = new Set<RegisteredCancelToken>()

  /** Whether something runs that "cancel" would stop, and that would be lost. */
  static get isAnyOpen(): boolean {
    return [...RegisteredCancelToken.open].some(({ token }) => !token.aborted)
  }

  private readonly tokenSource = new AbortController()
  private readonly handler = () => {
    console.info('Cancel received')
    this.tokenSource.abort(UserCanceledError)
  }

  constructor() {
    registerHandler('cancel', this.handler)
    RegisteredCancelToken.open.add(this)
  }

  get token(): CancelToken {
    return this.tokenSource.signal
  }

  /** Nothing cancels the token afterwards. */
  close() {
    unregisterHandler('cancel', this.handler)
    RegisteredCancelToken.open.delete(this)
  }

  /** Runs the operation with a token that lives as long as it does. */
  static async with<Value>(operation: (token: CancelToken) => Promise<Value>): Promise<Value> {
    const registered = new RegisteredCancelToken()
    try {
      return await operation(registered.token)
    } finally {
      registered.close()
    }
  }
}

/** Callers end quietly on `UserCanceledError` alone: any other error would be shown to who has just cancelled. */
const TREAT_CANCEL_AS_ERROR: boolean = false

/** Stops waiting for an operation that can't be interrupted itself, and then cleans up behind it. */
export async function raceWithCancellationToken<Value>(
  operation: Promise<Value>,
  cleanUp: () => unknown,
  token: CancelToken,
): Promise<Value> {
  const { promise: canceled, reject } = Promise.withResolvers<never>()
  const stopListening = onCancel(token, () => {
    reject(TREAT_CANCEL_AS_ERROR ? new Error('The operation was canceled') : UserCanceledError)
    runCleanUp(cleanUp)
  })
  try {
    return await Promise.race([operation, canceled])
  } finally {
    stopListening()
  }
}

async function runCleanUp(cleanUp: () => unknown) {
  try {
    await cleanUp()
  } catch (error) {
    console.warn('Unable to clean up after a cancelled operation', error)
  }
}

export function throwIfCanceled(token: CancelToken): void {
  if (token.aborted) throw UserCanceledError
}
