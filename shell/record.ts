import { appendFileSync } from 'node:fs'

/**
 * Records calls that have no visible effect on Linux, for tests: one JSON line per call, in the file `SHELL_RECORD`.
 */
export function record(call: string, ...args: unknown[]): void {
  const file = process.env.SHELL_RECORD
  if (file) appendFileSync(file, `${JSON.stringify({ call, args })}\n`)
}
