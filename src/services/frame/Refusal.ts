import type { ContentfulStatusCode } from 'hono/utils/http-status'

/** Ends a request with this status and `{ error: message }`. The message must quote no token. */
export class Refusal extends Error {
  readonly status: ContentfulStatusCode

  constructor(status: ContentfulStatusCode, message: string) {
    super(message)
    this.status = status
  }
}
