import type { ContentfulStatusCode } from 'hono/utils/http-status'

/** An error response that the client's auth library recognises by its code. */
export class AuthError extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    readonly code: string,
    message: string,
  ) {
    super(message)
  }
}
