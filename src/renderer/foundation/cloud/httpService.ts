import { statusCodes } from '../constants'
import { makeRequestAsync, type RequestOptions } from './http'
import { auth_service_default } from './signIn/authService'

export interface AuthRequestOptions {
  headers?: RequestOptions['headers']
  /** Milliseconds; default 15 seconds. */
  timeout?: number
  abortSignal?: AbortSignal
}

/** Runs the request with the user's token, and once more with a new one where the service refuses that. */
export async function makeCallWithNvxAuthToken<Answer>(
  send: (token: string) => Promise<Answer>,
): Promise<Answer> {
  let token: string | undefined
  try {
    token = (await auth_service_default.getAccessToken()).token
    return await send(token)
  } catch (error) {
    if ((error as { status?: unknown } | undefined)?.status !== statusCodes.unauthorized) throw error
  }
  // The refusal may arrive when another call's refresh is already over.
  if (!token || auth_service_default.isCurrentAccessToken(token)) await auth_service_default.refreshTokens()
  return send((await auth_service_default.getAccessToken()).token)
}

export function createRequest(
  url: string,
  method: string,
  accessToken: string,
  givenHeaders?: RequestOptions['headers'],
  timeout?: number,
): RequestOptions {
  const headers = new Headers(givenHeaders)
  headers.set('Authorization', `Bearer ${accessToken}`)
  return { method, url, headers, json: true, timeout }
}

function request<Body>(
  method: string,
  url: string,
  { headers, timeout, abortSignal }: AuthRequestOptions = {},
  content: Pick<RequestOptions, 'body' | 'formData'> = {},
  parseBody = true,
) {
  return makeCallWithNvxAuthToken(token =>
    makeRequestAsync<Body>(
      { ...createRequest(url, method, token, headers, timeout), ...content, signal: abortSignal },
      parseBody,
    ),
  )
}

/** Requests in the name of the signed-in user. They answer and fail as `makeRequestAsync` does. */
export const http_service_default = {
  getWithNvxAuthToken: <Body = unknown>(url: string, options?: AuthRequestOptions) =>
    request<Body>('GET', url, options),

  postWithNvxAuthToken: <Body = unknown>(
    url: string,
    body: unknown,
    parseBody = true,
    options?: AuthRequestOptions,
  ) => request<Body>('POST', url, options, { body }, parseBody),

  postFormWithNvxAuthToken: <Body = unknown>(
    url: string,
    formData: NonNullable<RequestOptions['formData']>,
    options?: AuthRequestOptions,
  ) => request<Body>('POST', url, options, { formData }),

  /** The response itself, whatever its status, and without a time limit. */
  postWithNvxAuthTokenStream: (url: string, json: string, signal?: AbortSignal) =>
    makeCallWithNvxAuthToken(token =>
      fetch(url, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
        body: json,
        signal,
      }),
    ),

  async deleteWithNvxAuthToken(url: string, options?: AuthRequestOptions): Promise<void> {
    await request('DELETE', url, options, {}, false)
  },
}
