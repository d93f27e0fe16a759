export const bottomSuccessStatusCode = 200
export const bottomFailureStatusCode = 300
export const defaultTimeout = 15_000

/** An answer whose status, or whose body, tells of a failure. */
export class ResponseError extends Error {
  override readonly name = 'responseError'
  readonly url: string
  readonly status: number

  constructor(url: string, status: number) {
    super(`Failed to request ${url} with status ${status}`)
    this.url = url
    this.status = status
  }
}

/** Completes with the response whatever its status; a time-out is an error with the code "ETIMEDOUT". */
export async function timeoutableFetch(
  url: string,
  { timeout = defaultTimeout, signal, ...options }: RequestInit & { timeout?: number } = {},
): Promise<Response> {
  const controller = new AbortController()
  const timedOut = Promise.withResolvers<never>()
  const timer = setTimeout(() => {
    const error = new Error(`Timeout making fetch call to url ${url}`)
    timedOut.reject(Object.assign(error, { code: 'ETIMEDOUT' }))
    controller.abort()
  }, timeout)
  const anySignal = signal ? AbortSignal.any([controller.signal, signal]) : controller.signal
  try {
    return await Promise.race([fetch(url, { ...options, signal: anySignal }), timedOut.promise])
  } finally {
    clearTimeout(timer)
  }
}

export interface RequestOptions {
  url: string
  method?: string
  headers?: Headers | Record<string, string>
  /** Sends `body` as JSON; without it `body` isn't sent. */
  json?: boolean
  body?: unknown
  formData?: FormData | Record<string, string | Blob>
  /** Milliseconds; default 15 seconds. */
  timeout?: number
  signal?: AbortSignal
  /** For requests that are expected to fail, such as a test of the connection. */
  suppressErrorLogging?: boolean
}

/**
 * Completes with the body's JSON, or with null when it holds none. Fails with a `ResponseError` for a status other
 * than a success and for a body with an `error`.
 */
export async function makeRequestAsync<Body = unknown>(
  options: RequestOptions,
  parseBody = true,
): Promise<Body | null> {
  const { url } = options
  const response = await send(options)
  if (response.status < bottomSuccessStatusCode || response.status >= bottomFailureStatusCode) {
    throw new ResponseError(url, response.status)
  }
  const body = parseBody ? await readJson(response) : null
  if ((body as { error?: unknown } | null)?.error) throw new ResponseError(url, response.status)
  return body as Body | null
}

async function send({ url, method, timeout, signal, suppressErrorLogging, ...content }: RequestOptions) {
  const headers = new Headers(content.headers)
  const body = createBody(content, headers)
  try {
    return await timeoutableFetch(url, { method, headers, body, timeout, signal })
  } catch (error) {
    if (!suppressErrorLogging) console.info(`Fetch request failed for url ${url || 'NULL'}`, error)
    throw error
  }
}

function createBody({ formData, json, body }: Partial<RequestOptions>, headers: Headers) {
  if (formData instanceof FormData) return formData
  if (formData) {
    const form = new FormData()
    for (const [name, value] of Object.entries(formData)) form.append(name, value)
    return form
  }
  if (!json) return undefined
  headers.set('Content-Type', 'application/json')
  return JSON.stringify(body)
}

async function readJson(response: Response): Promise<unknown> {
  // A body that breaks off or is cancelled is a failure; one that isn't JSON is not.
  const text = await response.text()
  try {
    return JSON.parse(text)
  } catch (error) {
    console.info('failed to parse response as json in request-async', error)
    return null
  }
}
