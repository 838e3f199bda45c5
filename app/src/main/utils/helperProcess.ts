/** Programs of the system that run beside the application and speak to it line by line, and that end with it at the latest. */
import { spawn } from 'node:child_process'
import type { Readable } from 'node:stream'
import { encodePowerShell } from './runProgram'

export type HelperCommand = [program: string, args: string[]]

/** The process could not start, or it exited. */
export type HelperEnd = { error: Error } | { code: number | null; signal: NodeJS.Signals | null }

export interface HelperProcess {
  pid?: number
  write(text: string, onFailure: () => void): void
  /** Ends the process, which is then reported as any other end. */
  kill(): void
  /** Ends the process, and nothing more is heard of it. */
  dismiss(): void
}

/** No helper has that much to say: a line that goes on is rubbish. */
const MAX_LINE_LENGTH = 65_536

/** Tells of each line without white space around it and once, at last, of the end. Throws when nothing could be started. */
export function startHelper(
  [program, args]: HelperCommand,
  events: { onLine(line: string): void; onErrorOutput?(text: string): void; onEnd(end: HelperEnd): void },
): HelperProcess {
  // Without a console window, which would take the focus from the user's application.
  const helper = spawn(program, args, { windowsHide: true })
  let isOver = false
  const end = (how: HelperEnd) => {
    if (isOver) return
    isOver = true
    events.onEnd(how)
  }
  const kill = () => {
    // The end of its input ends a helper also where a signal does not reach it.
    helper.stdin.end()
    helper.kill()
  }
  readLines(helper.stdout, (line) => {
    if (!isOver) events.onLine(line)
  })
  helper.stderr.setEncoding('utf8').on('data', (text: string) => events.onErrorOutput?.(text.trim()))
  // Whoever writes learns of a failure there.
  helper.stdin.on('error', () => {})
  helper.on('error', (error) => end({ error }))
  helper.on('exit', (code, signal) => end({ code, signal }))
  return {
    pid: helper.pid,
    write: (text, onFailure) => helper.stdin.write(text, (error) => error && !isOver && onFailure()),
    kill,
    dismiss() {
      isOver = true
      kill()
    },
  }
}

function readLines(output: Readable, onLine: (line: string) => void): void {
  let rest = ''
  output.setEncoding('utf8').on('data', (chunk: string) => {
    const lines = (rest + chunk).split('\n')
    rest = lines.pop() ?? ''
    if (rest.length > MAX_LINE_LENGTH) rest = ''
    for (const line of lines) onLine(line.trim())
  })
}

/**
 * Runs a script that goes on until its standard input ends. It must not name PowerShell's `$input`, or else PowerShell reads the
 * standard input itself.
 */
export const powerShellCommand = (script: string): HelperCommand => [
  'powershell.exe',
  ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-EncodedCommand', encodePowerShell(script)],
]
