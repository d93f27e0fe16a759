import { neverCanceled, raceWithCancellationToken } from '../tasks/cancellation'
import { UserCanceledError } from '../tasks/errors'
import { retryLoop } from '../tasks/retryLoop'
import { type AuthRequestOptions, http_service_default } from './httpService'

const DEFAULT_MAX_REQUEST_RETRY_COUNT = 4
const WAIT_BETWEEN_ATTEMPTS_MS = 500

function logErrorAndReturnTrueIfRequestError(error: unknown): boolean {
  if (error === UserCanceledError) return false
  console.error(error, 'Error invoking HTTP request. Retrying.')
  return true
}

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
