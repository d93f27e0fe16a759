import { withinTime } from '../tasks/withinTime'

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
  const anySignal = signal ? AbortSignal.any([controller.signal, signal]) : controller.signal
  try {
    return await withinTime(fetch(url, { ...options, signal: anySignal }), timeout, describeTimeout(url))
  } catch (error) {
    controller.abort()
    throw error
  }
}

const describeTimeout = (url: string) => `Timeout making fetch call to url ${url}`

export interface RequestOptions {
  url: string
  method?: string
  headers?: Headers | Record<string, string>
  /** Sends `body` as JSON; without it `body` isn't sent. */
  json?: boolean
  body?: unknown
  formData?: FormData | Record<string, string | Blob>
  /** How long nothing may arrive, in milliseconds; default 15 seconds. */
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
  const { url, timeout } = options
  const response = await send(options)
  if (response.status < bottomSuccessStatusCode || response.status >= bottomFailureStatusCode) {
    throw new ResponseError(url, response.status)
  }
  const body = parseBody ? await readJson(response, url, timeout) : null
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

async function readJson(response: Response, url: string, timeout?: number): Promise<unknown> {
  // A body that breaks off or is cancelled is a failure; one that isn't JSON is not.
  const text = await readText(response, url, timeout)
  try {
    return JSON.parse(text)
  } catch (error) {
    console.info('failed to parse response as json in request-async', error)
    return null
  }
}

/** A long answer over a slow line takes its time, so the limit is for each piece. */
async function readText({ body }: Response, url: string, timeout = defaultTimeout): Promise<string> {
  const reader = body?.pipeThrough(new TextDecoderStream()).getReader()
  let text = ''
  try {
    while (reader) {
      const { done, value } = await withinTime(reader.read(), timeout, describeTimeout(url))
      if (done) break
      text += value
    }
    return text
  } catch (error) {
    reader?.cancel().catch(() => {})
    throw error
  }
}
