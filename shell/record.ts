import { appendFileSync } from 'node:fs'

/** Keeps what Linux cannot show for a test to read: one line of JSON a call, in the file that `SHELL_RECORD` names. */
export function record(call: string, ...args: unknown[]): void {
  const file = process.env.SHELL_RECORD
  if (file) appendFileSync(file, `${JSON.stringify({ call, args })}\n`)
}
