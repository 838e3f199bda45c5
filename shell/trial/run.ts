/*
 * Starts and controls a trial application for tests. `startDisplay` provides a private X server,
 * `startTrial` launches the shell on it with a folder for its settings and record, and
 * `TrialApplication` sends functions to the main process over an IPC channel. `ready` resolves
 * once Electron is ready there, so await it before the first `run`. Afterwards `end` stops the
 * process and `removeFolder` deletes its folder.
 */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import type { Readable } from 'node:stream'
import { startProgram } from '../../journeys/desk/programs'
import { findChromium } from '../chromium/program'

/** The argument of a function that a test runs in the trial application's main process. */
export type Trial = typeof Electron.CrossProcessExports & {
  pages: string
  preload: string
  sleep: (milliseconds: number) => Promise<void>
  until: (holds: () => unknown) => Promise<void>
  /** Persists between functions. */
  // biome-ignore lint/suspicious/noExplicitAny: each test keeps what it likes.
  kept: Record<string, any>
}

type Answer = { ready?: boolean; id: number; value?: unknown; error?: string }

export class TrialApplication {
  private readonly waiting = new Map<number, (answer: Answer) => void>()
  private lastId = 0
  readonly ready: Promise<void>

  constructor(
    readonly process: ChildProcess,
    readonly folder: string,
  ) {
    this.ready = new Promise((resolve) => {
      process.on('message', (answer: Answer) => {
        if (answer.ready) resolve()
        else this.waiting.get(answer.id)?.(answer)
      })
    })
  }

  async run<Values extends unknown[], T>(
    code: (trial: Trial, ...values: Values) => T,
    ...values: Values
  ): Promise<Awaited<T>> {
    const id = ++this.lastId
    // Only the source text is sent, so the function cannot use variables around it; whatever it
    // needs goes in `values`. This channel carries JSON, which limits values and results to what
    // JSON can express.
    this.process.send({ id, code: String(code), values })
    // The answer cannot arrive before its handler is stored, because messages are delivered only
    // after the current synchronous code.
    const { value, error } = await new Promise<Answer>((resolve) => this.waiting.set(id, resolve))
    if (error) throw new Error(error)
    return value as Awaited<T>
  }

  /** The calls that the shell recorded. */
  get record(): { call: string; args: unknown[] }[] {
    const lines = readFileSync(join(this.folder, 'record'), 'utf8').trim().split('\n')
    return lines.map((line) => JSON.parse(line))
  }

  async end(signal: NodeJS.Signals = 'SIGKILL'): Promise<void> {
    // A process that has ended emits no second `exit`, so waiting for one would never finish.
    if (this.process.exitCode !== null || this.process.signalCode !== null) return
    const ended = once(this.process, 'exit')
    this.process.kill(signal)
    await ended
  }
}

/** A private display and window manager, so that nothing appears on the developer's screen. */
export async function startDisplay(): Promise<{ name: string; stop: () => void }> {
  // `-displayfd 3` lets Xvfb choose a free display number and write it to descriptor 3, the fourth
  // entry of `stdio`. Its arrival shows that the server accepts connections.
  const server = startProgram('Xvfb', ['-displayfd', '3', '-screen', '0', '1280x800x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const [number] = await once(createInterface(server.stdio[3] as Readable), 'line')
  const name = `:${number}`
  const manager = startProgram('openbox', ['--startup', 'echo ready'], {
    env: { ...process.env, DISPLAY: name },
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  // Openbox runs its startup command once it is up, so the first output means that it manages
  // windows.
  await once(manager.stdout as Readable, 'data')
  return {
    name,
    stop: () => {
      manager.kill()
      server.kill()
    },
  }
}

export function canRun(): boolean {
  const needed = ['Xvfb', 'openbox', 'xdotool', 'wmctrl', 'xclip', 'import']
  return findChromium() !== undefined && needed.every((program) => findProgram(program))
}

function findProgram(name: string): boolean {
  try {
    execFileSync('which', [name], { stdio: 'ignore' })
    return true
  } catch {
    return false
  }
}

export function startTrial(options: {
  display: string
  folder?: string
  switches?: string[]
  args?: string[]
}): TrialApplication {
  // Passing the folder of an earlier trial lets a new one find the files left there; otherwise
  // each trial gets an empty folder.
  const { display, switches = [], args = [], folder = mkdtempSync(join(tmpdir(), 'shell-trial-')) } = options
  const program = join(import.meta.dirname, '..', 'electron')
  // Besides naming the record file, `SHELL_RECORD` keeps `xdg-open` and zenity from being started.
  const places = { XDG_CONFIG_HOME: folder, SHELL_RECORD: join(folder, 'record'), SHELL_DOOR: join(folder, 'door') }
  const child = spawn(program, [...switches, import.meta.dirname, ...args], {
    env: { ...process.env, DISPLAY: display, ...places },
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  })
  return new TrialApplication(child, folder)
}

export function removeFolder(folder: string): void {
  // A missing folder is accepted, and the retries cover files that an ending process still holds
  // or writes.
  rmSync(folder, { recursive: true, force: true, maxRetries: 20 })
}
