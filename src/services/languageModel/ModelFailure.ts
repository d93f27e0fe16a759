import type { ContentfulStatusCode } from 'hono/utils/http-status'
import type { GatewayFailure } from '../../protocols/languageModel'
import type { Answer } from '../frame/Service'

/** The message is logged and reaches the page. It never quotes the endpoint, whose error texts may hold the key. */
export class ModelFailure extends Error {
  readonly status: ContentfulStatusCode
  readonly code: string

  constructor(status: ContentfulStatusCode, code: string, message: string) {
    super(message)
    this.status = status
    this.code = code
  }
}

/** Answers a `ModelFailure` in the form that the clients of both gateways read. */
export const tellingModelFailures =
  (answer: Answer): Answer =>
  async call => {
    try {
      return await answer(call)
    } catch (error) {
      if (!(error instanceof ModelFailure)) throw error
      const { status, code, message } = error
      console.warn(message)
      return call.json({ error: { code, message } } satisfies GatewayFailure, status)
    }
  }
