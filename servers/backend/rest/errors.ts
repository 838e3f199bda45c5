import type { ContentfulStatusCode } from 'hono/utils/http-status'

/** An error in the format that the client's table API expects. */
export class RestError extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    readonly code: string,
    message: string,
    readonly details: string | null = null,
    readonly hint: string | null = null,
  ) {
    super(message)
  }
}

const statusByCode: Record<string, ContentfulStatusCode> = {
  '23503': 409,
  '23505': 409,
  '42883': 404,
  '42P01': 404,
}

/** An error raised by Postgres, such as a duplicate key or a row-level security violation. */
export function fromPostgres(error: unknown, role: string) {
  const { code, message, detail, hint } = error as { code?: string; message: string; detail?: string; hint?: string }
  if (!code) throw error
  const status = code === '42501' ? (role === 'anon' ? 401 : 403) : (statusByCode[code] ?? 400)
  return new RestError(status, code, message, detail ?? null, hint ?? null)
}
