/** Helper processes that communicate line by line and never outlive the application. */
import { spawn } from 'node:child_process'
import type { Readable } from 'node:stream'

export type HelperCommand = [program: string, args: string[]]

/** The process could not start, or it exited. */
export type HelperEnd = { error: Error } | { code: number | null; signal: NodeJS.Signals | null }

export interface HelperProcess {
  pid?: number
  write(text: string, onFailure: () => void): void
  /** Kills the process. `onEnd` is called as for any other exit. */
  kill(): void
  /** Kills the process without further `onLine` or `onEnd` calls. */
  dismiss(): void
}

/** No helper writes lines this long; anything longer is discarded. */
const MAX_LINE_LENGTH = 65_536

/** Calls `onLine` for each trimmed line and `onEnd` once at the end. Throws if the process cannot be spawned. */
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
    // Closing its input stops a helper even where a signal does not reach it.
    helper.stdin.end()
    helper.kill()
  }
  readLines(helper.stdout, (line) => {
    if (!isOver) events.onLine(line)
  })
  helper.stderr.setEncoding('utf8').on('data', (text: string) => events.onErrorOutput?.(text.trim()))
  // Write errors are reported through the write callback.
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
 * For a script that runs until its standard input closes. It must not mention `$input`, or PowerShell consumes the
 * input itself.
 */
export function powerShellCommand(script: string): HelperCommand {
  // This encoding avoids all command-line quoting.
  const encoded = Buffer.from(script, 'utf16le').toString('base64')
  const options = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass']
  return ['powershell.exe', [...options, '-EncodedCommand', encoded]]
}
