import type { ContentfulStatusCode } from 'hono/utils/http-status'

/** An answer that the client's sign-in library recognises by its code. */
export class AuthError extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    readonly code: string,
    message: string,
  ) {
    super(message)
  }
}
