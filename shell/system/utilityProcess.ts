import { type ChildProcess, fork, type StdioOptions } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { refuseUnknown, refuseUnknownEvents } from '../missing'

/** Saved before the shell replaces Node's path with its own. */
const NODE = process.execPath
const KILL_WAIT_MS = 2000

/** Runs before the script. The process exits with its parent, and receives messages on `process.parentPort`. */
const PARENT_PORT = `
  import { EventEmitter } from 'node:events'
  const port = Object.assign(new EventEmitter(), { postMessage: (message) => void process.send(message) })
  // Node queues messages until there is a listener, as Electron does.
  port.once('newListener', () => process.on('message', (data) => port.emit('message', { data, ports: [] })))
  process.on('disconnect', () => process.exit())
  process.parentPort = port
  // The script's own children must not get this prelude.
  process.execArgv = []
`

class UtilityProcess extends EventEmitter implements Pick<Electron.UtilityProcess, 'pid' | 'kill' | 'postMessage'> {
  /** As in Electron, only between "spawn" and "exit". */
  pid: number | undefined

  constructor(private readonly child: ChildProcess) {
    super()
    refuseUnknownEvents(this, 'electron.UtilityProcess', ['spawn', 'message', 'exit'])
    child.on('spawn', () => {
      this.pid = child.pid
      this.emit('spawn')
    })
    child.on('message', (message) => this.emit('message', message))
    child.on('exit', (code) => {
      this.pid = undefined
      this.emit('exit', code ?? 1)
    })
  }

  postMessage(message: unknown): void {
    // With a callback, a message to a process that has ended is dropped, as in Electron.
    this.child.send(message as object, () => {})
  }

  kill(): boolean {
    if (this.pid === undefined) return false
    setTimeout(() => this.child.kill('SIGKILL'), KILL_WAIT_MS).unref()
    return this.child.kill()
  }
}

function forkUtility(script: string, args: string[] = [], options: Electron.ForkOptions = {}) {
  const { env, cwd, execArgv = [], stdio = 'inherit' } = options
  const [, output, errors] = typeof stdio === 'string' ? [stdio, stdio, stdio] : stdio
  const child = fork(script, args, {
    env: env as NodeJS.ProcessEnv | undefined,
    cwd,
    execPath: NODE,
    execArgv: [...execArgv, '--import', `data:text/javascript,${encodeURIComponent(PARENT_PORT)}`],
    stdio: ['ignore', output, errors, 'ipc'] as StdioOptions,
    serialization: 'advanced',
  })
  return refuseUnknown(new UtilityProcess(child), 'electron.UtilityProcess') as unknown as Electron.UtilityProcess
}

export const utilityProcess = refuseUnknown({ fork: forkUtility }, 'electron.utilityProcess')
