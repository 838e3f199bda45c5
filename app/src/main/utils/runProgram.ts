import { execFile } from 'node:child_process'
import { promisify } from 'node:util'

/**
 * Runs one of the system's programs to its end, without a console window, which would take the focus from the user's application.
 * Answers what it printed, without white space around it. Fails when the program fails or exceeds the time limit.
 */
export async function runProgram(program: string, args: string[], timeLimitMs = 0): Promise<string> {
  const { stdout } = await promisify(execFile)(program, args, { windowsHide: true, timeout: timeLimitMs })
  return stdout.trim()
}

/** PowerShell's own form for scripts on a command line: no character has a meaning there. */
export const encodePowerShell = (script: string): string => Buffer.from(script, 'utf16le').toString('base64')
