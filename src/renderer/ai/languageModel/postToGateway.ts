import type { GatewayFailure } from '../../../protocols/languageModel'
import type { CustomAzureTokenCredential } from './CustomAzureTokenCredential'

/** A gateway has refused, or, without a status, couldn't be reached. */
export class GatewayError extends Error {
  readonly status: number | undefined
  readonly code: unknown

  constructor(message: string, status?: number, code?: unknown) {
    super(message)
    this.status = status
    this.code = code
  }
}

export interface GatewayClient {
  baseUrl: string
  apiVersion: string
  productName: string
  credential: CustomAzureTokenCredential
}

interface GatewayRequest {
  path: string
  query?: string[][]
  body: unknown
  signal: AbortSignal
}

/** The JSON of the answer, of which nothing is checked. Only the signal limits the wait. */
export async function postToGateway<Answer>(
  { baseUrl, apiVersion, productName, credential }: GatewayClient,
  { path, query = [], body, signal }: GatewayRequest,
): Promise<Answer> {
  const search = new URLSearchParams([['api-version', apiVersion], ...query])
  const response = await fetch(`${baseUrl.replace(/\/$/, '')}${path}?${search}`, {
    method: 'POST',
    headers: {
      Authorization: `Bearer ${credential.getToken().token}`,
      'Content-Type': 'application/json',
      NvxProductName: productName,
    },
    body: JSON.stringify(body),
    signal,
  }).catch(error => {
    // As a type error, a broken connection would pass for an answer of the wrong shape.
    throw error instanceof TypeError ? new GatewayError(error.message) : error
  })
  const answer = await (response.ok ? response.json() : response.json().catch(() => null))
  const { error } = (answer ?? {}) as Partial<GatewayFailure>
  if (response.status === 200 && !error) return answer
  throw new GatewayError(`Status ${response.status}: ${error?.message}`, response.status, error?.code)
}
