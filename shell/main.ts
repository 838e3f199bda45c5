/*
 * Starts the shell: it checks the preconditions, wires the application, runtime, windows and
 * display together, and then loads the application's own code. The order in `start` matters,
 * because each stage relies on global state set up by an earlier one. The application begins only
 * after the display has answered.
 */
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { createApplication } from './app/application'
import { findChromium } from './chromium/program'
import { splitCommandLine } from './commandLine'
import { createElectron } from './electronModule'
import { answerRequire, imitateElectronProcess } from './electronProcess'
import { WebRequestRules } from './network/webRequest'
import { runtime, startRuntime } from './runtime'
import { saveCopy } from './system/dialog'
import { openDoor } from './system/door'
import { setupPopupMenus } from './system/menu'
import { createScreen } from './system/screen'
import { setupDisplayEvents } from './windows/displayEvents'
import { setupPageRequests } from './windows/pageRequests'
import { closeAllWindows, whenAllClosed } from './windows/registry'
import { DisplayClient } from './x11/display'

const program = join(dirname(__dirname), 'electron')

/**
 * Also serves as the handler for an unexpected end of the browser, which therefore ends the whole
 * process with code 1.
 */
function fail(reason: string): never {
  console.error(reason)
  process.exit(1)
}

async function start(): Promise<void> {
  // Must come before `imitateElectronProcess`, which shortens `process.argv` by one entry.
  const { switches, application: folder } = splitCommandLine(process.argv.slice(2))
  if (!folder) fail('Specify an application folder: electron [switches] application [arguments].')
  if (!process.env.DISPLAY) fail('There is no display: the environment variable DISPLAY is not set.')
  if (!findChromium()) fail('Chromium is not installed: there is no `chromium` on the PATH.')
  imitateElectronProcess(program)

  const display = new DisplayClient()
  const application = createApplication({
    folder,
    program,
    switches,
    closeAllWindows,
    closeBrowser: () => runtime().closeBrowser(),
  })
  const { app } = application
  // The runtime does not exist until `startRuntime` below, so it is looked up inside the callback.
  const rules = new WebRequestRules(() => runtime().rulesChanged())
  startRuntime({
    display,
    applicationName: app.getName(),
    rules,
    profile: () => app.getPath('userData'),
    switches: application.browserSwitches,
    onBrowserEnd: fail,
    onDownload: (file, name) => saveCopy(file, join(app.getPath('downloads'), name)),
  })
  setupDisplayEvents(display)
  setupPageRequests()
  setupPopupMenus()
  whenAllClosed(application.allWindowsClosed)
  const { screen, follow } = createScreen()
  const electron = createElectron({ app, rules, screen })
  // Has to precede loading the application, whose code requires `electron`.
  answerRequire(electron)
  if (process.env.SHELL_DOOR) openDoor(process.env.SHELL_DOOR, electron)
  quitOnSignals(app)

  // Requiring the folder runs the entry point named in its package.json, up to the end of its
  // synchronous code.
  createRequire(join(folder, 'package.json'))(folder)
  runtime().displays = await display
    .ask('displays')
    .catch(() => fail(`The display ${process.env.DISPLAY} is not responding.`))
  follow()
  application.begin()
}

/** The first signal asks the application to quit; the second forces it to. */
function quitOnSignals(app: { quit: () => void }): void {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    // Counted per signal: a second SIGINT exits with code 1, while a SIGTERM after a SIGINT calls
    // `quit` again.
    process.once(signal, () => {
      process.once(signal, () => process.exit(1))
      app.quit()
    })
  }
}

// Nothing catches errors here, so one thrown while the application loads surfaces as an unhandled
// rejection.
void start()
