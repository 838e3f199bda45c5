/**
 * Entry point of the main process. It first sets up what must work even if start-up fails (both logs and the
 * synchronous channels that every page needs), and only then loads the rest of the application.
 */
import os from 'node:os'
import path from 'node:path'
import { app, ipcMain } from 'electron'
import { setupMainLog } from './src/main/diagnostics/mainLog'
import { isLocalNetworkLockEnabled } from './src/main/localMode/localNetworkLock'
import { configureModelSources } from './src/main/modelDownload/backend'
import { readCatalogOverride, setCatalogOverride } from './src/main/modelDownload/catalogOverride'
import { readPublicRuntimeConfig } from './src/main/signIn/publicRuntimeConfig'
import { redactSignInTokens } from './src/main/signIn/signInLinkFormat'
import { getStartupLogPath, recordStartupStep } from './src/main/startupLogger'
import type { CallOf, SyncRequests } from './src/shared/channels'
import { errorStack } from './src/shared/errors'

if (!app.isPackaged) completeEnvironment()
// Set up first, so that an unreadable configuration is logged too.
const mainLog = setupMainLog()
answerEveryPage('local-mode:get-startup-active', isLocalNetworkLockEnabled)
const publicConfig = readPublicRuntimeConfig()
answerEveryPage('public-runtime-config:get', () => publicConfig)
configureModelSources({
  supabaseUrl: publicConfig.VUDEDIR_SUPABASE_URL,
  anonKey: publicConfig.VUDEDIR_SUPABASE_ANON_KEY,
})
setCatalogOverride(readCatalogOverride(process.argv, app.isPackaged))
recordStartupStep('bootstrap:start', `log=${mainLog};startup=${getStartupLogPath()}`)
recordStartupStep('bootstrap:provenance', describeLaunch())
installCrashHooks()
void start()

/** Precedence: the existing environment, then the application's file, then the working folder's. */
function completeEnvironment(): void {
  for (const file of [path.join(app.getAppPath(), '.env.desktop'), path.resolve('.env')]) {
    try {
      process.loadEnvFile(file)
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') console.warn(`Cannot read ${file}:`, error)
    }
  }
}

/** Registered directly: the typed channel helpers import the window modules, which may be what fails to load. */
function answerEveryPage<Name extends keyof SyncRequests>(
  name: Name,
  answer: () => ReturnType<CallOf<SyncRequests[Name]>>,
): void {
  ipcMain.on(name, (event) => {
    event.returnValue = answer()
  })
}

function describeLaunch(): string {
  return Object.entries({
    version: app.getVersion(),
    packaged: app.isPackaged,
    windowsStore: process.windowsStore === true,
    exec: process.execPath,
    cwd: process.cwd(),
    argv: JSON.stringify(process.argv.slice(1).map(redactSignInTokens)),
    sinceBootSec: Math.round(os.uptime()),
    pid: process.pid,
  })
    .map(([name, value]) => `${name}=${value}`)
    .join(';')
}

/** One faulty handler must not end a running dictation, so the process keeps running. */
function installCrashHooks(): void {
  process.on('uncaughtException', (error) => {
    recordStartupStep('bootstrap:uncaught-exception', errorStack(error))
    console.error('Uncaught exception in main process', error)
  })
  process.on('unhandledRejection', (reason) => {
    recordStartupStep('bootstrap:unhandled-rejection', errorStack(reason))
    console.error('Unhandled rejection in main process', reason)
  })
}

async function start(): Promise<void> {
  try {
    const [{ extractJumpListAction }, { startAppLifecycle }, { RELAUNCH_MARKER }] = await Promise.all([
      import('./src/main/jumpListManager'),
      import('./src/main/appLifecycle'),
      import('./src/main/appRestart'),
    ])
    if (!app.requestSingleInstanceLock()) {
      recordStartupStep('bootstrap:second-instance')
      app.quit()
      return
    }
    recordStartupStep('bootstrap:launch-lifecycle')
    startAppLifecycle({
      jumpTask: extractJumpListAction(process.argv),
      wasRelaunched: process.argv.includes(RELAUNCH_MARKER),
    })
  } catch (error) {
    recordStartupStep('bootstrap:import-failed', errorStack(error))
    console.error('Failed to import startup modules', error)
    app.exit(1)
  }
}
