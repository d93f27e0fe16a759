import { type CancelToken, neverCanceled, raceWithCancellationToken } from '../tasks/cancellation'
import { UserCanceledError } from '../tasks/errors'
import { retryLoop } from '../tasks/retryLoop'
import { type AuthRequestOptions, http_service_default } from './httpService'

const DEFAULT_MAX_REQUEST_RETRY_COUNT = 4
const WAIT_BETWEEN_ATTEMPTS_MS = 500
const MOST_BROKEN_CONNECTIONS = 2

function logErrorAndReturnTrueIfRequestError(error: unknown): boolean {
  if (error === UserCanceledError) return false
  console.error(error, 'Error invoking HTTP request. Retrying.')
  return true
}

/** A `fetch` whose connection breaks fails with such an error, and so does the reading of its answer. */
const isBrokenConnection = (error: unknown) => error instanceof TypeError

/**
 * For work that takes long, and that the services' death would end with it: they are there again in a moment. All that
 * they answer, also a refusal, counts.
 */
export const askAgainWhenBroken = <Answer>(
  ask: () => Promise<Answer>,
  signal: CancelToken = neverCanceled,
  isBroken: (error: unknown) => boolean = isBrokenConnection,
): Promise<Answer> =>
  retryLoop(
    ask,
    error => !signal.aborted && isBroken(error),
    WAIT_BETWEEN_ATTEMPTS_MS,
    MOST_BROKEN_CONNECTIONS,
  )

/** An aborted signal ends it at once with `UserCanceledError`, also in the wait between two attempts. */
function withRetries<Answer>(send: () => Promise<Answer>, signal = neverCanceled): Promise<Answer> {
  const attempts = retryLoop(
    send,
    error => !signal.aborted && logErrorAndReturnTrueIfRequestError(error),
    WAIT_BETWEEN_ATTEMPTS_MS,
    DEFAULT_MAX_REQUEST_RETRY_COUNT,
    true,
  )
  return raceWithCancellationToken(attempts, () => {}, signal)
}

export const getWithNvxAuthTokenWithRetries = <Body>(url: string, options?: AuthRequestOptions) =>
  withRetries(() => http_service_default.getWithNvxAuthToken<Body>(url, options), options?.abortSignal)

export const postWithNvxAuthTokenWithRetries = <Body>(
  url: string,
  body: unknown,
  options?: AuthRequestOptions,
) =>
  withRetries(
    () => http_service_default.postWithNvxAuthToken<Body>(url, body, true, options),
    options?.abortSignal,
  )

export const postFormWithNvxAuthTokenWithRetries = <Body>(
  url: string,
  form: FormData,
  options?: AuthRequestOptions,
) =>
  withRetries(
    () => http_service_default.postFormWithNvxAuthToken<Body>(url, form, options),
    options?.abortSignal,
  )
