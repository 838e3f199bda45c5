import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { environmentFor, PAGES } from '../../scripts/localServices'
import type { Servers } from '../../servers/start'
import type { Desk } from '.'
import { createMainPageFinder } from './mainPage'
import { commandLineOf, endProgram, programsAtHome, startProgram } from './programs'
import { until } from './until'

/** The first start on a small or busy machine takes a minute. */
const START_MS = 120_000

export type Vudedir = Awaited<ReturnType<typeof startVudedir>>

/** Starts the application as a user would, and waits for its main page. */
export async function startVudedir(desk: Desk, servers: Servers, built: string, application = join(built, 'app')) {
  const settings = join(desk.home, '.config/Vudedir')
  // Several instances run in parallel, so each one's usual address is mapped to its own servers.
  const port = new URL(servers.addresses.pages).port
  const { shortcut } = desk
  const hostRules = [`MAP ${PAGES} 127.0.0.1:${port}`, ...shortcut.hostRules]
  const switches = ['--remote-debugging-port=0', `--host-resolver-rules=${hostRules.join(',')}`, ...shortcut.switches]
  const environment = { ...environmentFor(servers), ...desk.environment }
  const launch = (args: string[] = []) =>
    startProgram(join(built, 'shell/electron'), [...switches, application, ...shortcut.args, ...args], {
      env: environment,
      cwd: desk.home,
      stdio: ['ignore', desk.output, desk.output],
    })

  let running = launch()
  const findMainPage = createMainPageFinder(settings)

  const vudedir = {
    /** The main process, until the application restarts. */
    processId: running.pid as number,
    /** The main window's current page, also after a restart. */
    async mainPage() {
      const page = await until('the main page', findMainPage, START_MS)
      await page.waitForLoadState()
      return page
    },
    /**
     * Launches a second instance, as clicking the icon, a sign-in link or a jump list task does. Returns its exit code.
     */
    async startAgain(...args: string[]) {
      const [code] = await once(launch(args), 'exit')
      return code as number | null
    },
    /** Kills the application as an out-of-memory kill would, and immediately starts it again. */
    killAndStart() {
      running.kill('SIGKILL')
      running = launch()
    },
    /** Ends all its processes at once, Chromium's included, as a power cut does, and starts it again. */
    async cutPowerAndStart() {
      running.kill('SIGKILL')
      await until('the application to end', () => {
        const left = programsAtHome(desk.home).filter((id) => commandLineOf(id).includes(settings))
        for (const id of left) endProgram(id)
        return left.length === 0
      })
      running = launch()
    },
    /** Quits the application as Ctrl+C does, and starts it again. */
    async quitAndStart() {
      running.kill('SIGINT')
      await once(running, 'exit')
      running = launch()
    },
    /** The names of the start-up steps logged so far, including those of later launches. */
    startupSteps: () =>
      [...readLog('.config/vudedir/logs/startup.log').matchAll(/^\[\S+Z\] (\S+)/gm)].map(([, step]) => step),
    mainLog: () => readLog('.config/Vudedir/logs/main.log'),
  }
  const readLog = (file: string) => readFileSync(join(desk.home, file), 'utf8')

  const ended = once(running, 'exit').then(() => Promise.reject(new Error('Vudedir ended while it was starting.')))
  await Promise.race([vudedir.mainPage(), ended])
  return vudedir
}
