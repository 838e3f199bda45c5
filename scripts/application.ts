import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { getStartupLogPath } from '../app/src/main/startupLogger'
import { repository } from './install.mjs'
import { isRunning } from './isRunning'

const LAST_WORDS = 2000
const RESTART_MS = 15_000

export type Application = ReturnType<typeof startApplication>

/** Starts the built application. Its output is also in the main log, so only the tail is kept here. */
export function startApplication(environment: NodeJS.ProcessEnv, mainLog: string) {
  const command = [findElectron(), join(repository, 'app')]
  // The system then stops the application when this process exits, even if it is killed.
  if (process.platform === 'linux') command.unshift('setpriv', '--pdeathsig', 'TERM')
  const [program = '', ...args] = command
  const child = spawn(program, args, {
    cwd: repository,
    env: { ...process.env, ...environment },
    stdio: ['ignore', 'pipe', 'pipe'],
    // Ctrl+C then reaches only this process, which forwards it once.
    detached: process.platform !== 'win32',
  })
  let lastWords = ''
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding('utf8').on('data', (text) => {
      lastWords = (lastWords + text).slice(-LAST_WORDS)
    })
  }

  let id = child.pid
  let hasToQuit = false
  async function followToTheEnd() {
    const [code, signal] = await once(child, 'exit')
    if (readLaunches().findLast((launch) => launch.id === child.pid)?.wasSecond) {
      return 'Vudedir is already running. Quit it and try again.'
    }
    if (code !== 0 && !hasToQuit) return `${lastWords}\nVudedir ended unexpectedly (${signal ?? code}).`
    while (id && !hasToQuit && isRestarting(mainLog)) {
      id = await nextLaunch(id)
      while (id && isRunning(id)) await wait(200)
    }
    return undefined
  }

  return {
    /** Resolves with a description of the problem, if there was one. */
    ended: followToTheEnd(),
    quit() {
      hasToQuit = true
      if (id && isRunning(id)) process.kill(id, 'SIGINT')
    },
  }
}

/** Brings back the window of the application that is already running. Returns false if there is none. */
export async function showRunningApplication(): Promise<boolean> {
  const running = readLaunches().findLast(({ wasSecond }) => !wasSecond)
  if (!running || !isRunning(running.id)) return false
  // A second instance only tells the first one to show itself.
  await once(spawn(findElectron(), [join(repository, 'app')], { cwd: repository, stdio: 'ignore' }), 'exit')
  return true
}

/** The Electron binary. On Linux the shell is used instead, unless the binary is already installed. */
function findElectron(): string {
  const isDownloaded = existsSync(join(repository, 'node_modules/electron/path.txt'))
  if (process.platform === 'linux' && !isDownloaded)
    process.env.ELECTRON_OVERRIDE_DIST_PATH ??= join(repository, 'shell')
  return createRequire(import.meta.url)('electron')
}

/** A process that restarts logs that as its last step. */
function isRestarting(mainLog: string) {
  const log = read(mainLog)
  return log.lastIndexOf('Relaunching Vudedir') > log.lastIndexOf('App is ready')
}

/** The process that continues after a restart. It is not our child, but the start-up log has its id. */
async function nextLaunch(previous: number) {
  for (const end = Date.now() + RESTART_MS; Date.now() < end; await wait(200)) {
    const launches = readLaunches()
    const later = launches.slice(launches.findLastIndex(({ id }) => id === previous) + 1)
    const next = later.find(({ wasRelaunched }) => wasRelaunched)
    if (next) return next.id
  }
  return undefined
}

function readLaunches() {
  const [, ...launches] = read(getStartupLogPath()).split('bootstrap:start ')
  return launches.map((steps) => ({
    id: Number(/;pid=(\d+)$/m.exec(steps)?.[1]),
    wasRelaunched: steps.includes('--vudedir-relaunch'),
    wasSecond: steps.includes('bootstrap:second-instance'),
  }))
}

/** An application that failed immediately has not written a log. */
const read = (file: string) => (existsSync(file) ? readFileSync(file, 'utf8') : '')
