import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

/**
 * Runs a program to completion and returns its trimmed output. Rejects if it fails or exceeds the time limit. The
 * console window is hidden, because it would take the focus from the user's application.
 */
export async function runProgram(program: string, args: string[], timeLimitMs = 0): Promise<string> {
  const { stdout } = await promisify(execFile)(program, args, { windowsHide: true, timeout: timeLimitMs })
  return stdout.trim()
}
