/** Updates the installed macOS application in place. The main window decides when. Other builds make no update requests. */
import { app } from 'electron'
import type { AppUpdater } from 'electron-updater'
import { errorMessage } from '../shared/errors'
import { type AppUpdaterState, DEFAULT_APP_UPDATER_STATE } from '../shared/system'
import { isDictationUnderWay } from './lifecycle/dictationActivity'
import { keepSpeech } from './lifecycle/keepSpeech'
import { setIsQuitting } from './lifecycle/quitting'
import { restoreBeforeExit } from './lifecycle/restoreBeforeExit'
import { sendToWindows } from './messaging/channels'
import { updateDoubleTapListener } from './shortcutHandler'
import { defaultFeedUrl, normalizeFeedUrl } from './updater/feedUrl'
import { loadUpdateClient } from './updater/updateClient'

export { normalizeFeedUrl }

const BUSY_PHASES: AppUpdaterState['phase'][] = ['checking', 'available', 'downloading', 'downloaded', 'installing']
const INSTALL_DELAY_MS = 1000
const MISSING_FEED = 'Missing macOS update feed URL.'
const UNSUPPORTED = { phase: 'unsupported', supported: false } as const
const NO_PROGRESS = { progressPercent: 0, transferredBytes: 0, totalBytes: 0 }

let state = DEFAULT_APP_UPDATER_STATE
let client: AppUpdater | undefined
/** The feed address last given to the client. */
let clientFeedUrl = ''

export const isMacUpdaterSupported = () => process.platform === 'darwin' && app.isPackaged

export const getAppUpdaterState = () => state

export function initializeAppUpdater(): void {
  if (!isMacUpdaterSupported()) {
    change({ ...UNSUPPORTED, feedUrl: '' })
    return
  }
  try {
    getClient()
  } catch (error) {
    console.error('Failed to initialize the update client.', error)
    change({ phase: 'error', supported: true, error: errorMessage(error) })
    return
  }
  configureAppUpdaterFeedUrl(clientFeedUrl)
}

/** Uses the default feed when no address is given. */
export function configureAppUpdaterFeedUrl(address?: unknown): AppUpdaterState {
  const feedUrl = normalizeFeedUrl(address) || defaultFeedUrl()
  if (!isMacUpdaterSupported()) return change({ ...UNSUPPORTED, feedUrl })
  if (!feedUrl) return change({ phase: 'error', supported: true, feedUrl, error: MISSING_FEED })
  if (feedUrl !== clientFeedUrl) {
    getClient().setFeedURL({ provider: 'generic', url: feedUrl })
    clientFeedUrl = feedUrl
    console.info('Configured app updater feed URL', feedUrl)
  }
  return change({ supported: true, feedUrl, ...(state.error === MISSING_FEED && { error: '' }) })
}

/** Resolves when the download has finished. */
export async function checkForUpdatesAndDownload(): Promise<AppUpdaterState> {
  if (!isMacUpdaterSupported()) return change(UNSUPPORTED)
  if (!clientFeedUrl) configureAppUpdaterFeedUrl()
  if (!clientFeedUrl || BUSY_PHASES.includes(state.phase)) return state
  const result = await getClient().checkForUpdates()
  if (result?.isUpdateAvailable) await getClient().downloadUpdate()
  return state
}

/** Returns whether the installation was started. */
export async function quitAndInstallUpdate(): Promise<boolean> {
  if (!isMacUpdaterSupported()) return false
  if (state.phase !== 'downloaded') {
    console.warn('Ignoring quitAndInstallUpdate because no downloaded update is ready.', state)
    return false
  }
  console.info('Quitting to install the downloaded macOS update.')
  change({ phase: 'installing', error: '' })
  setIsQuitting(true)
  try {
    // Do this first, or our quit handlers would cancel the quit that the update framework starts.
    await keepSpeech()
    await restoreBeforeExit()
    getClient().quitAndInstall()
    return true
  } catch (error) {
    console.error('Failed to quit and install macOS update.', error)
    fail(error)
    return false
  }
}

function installAfterDictation(): void {
  setTimeout(() => {
    if (state.phase === 'downloaded' && isDictationUnderWay()) installAfterDictation()
    else void quitAndInstallUpdate()
  }, INSTALL_DELAY_MS)
}

function getClient(): AppUpdater {
  client ??= setUpClient(loadUpdateClient())
  return client
}

function setUpClient(updater: AppUpdater): AppUpdater {
  updater.logger = console
  updater.autoDownload = false
  updater.autoInstallOnAppQuit = true
  updater.on('checking-for-update', () => change({ phase: 'checking', error: '', ...NO_PROGRESS }))
  updater.on('update-available', (update) => change({ phase: 'available', version: update.version ?? null, error: '' }))
  updater.on('update-not-available', () => change({ phase: 'no-update', version: null, error: '', ...NO_PROGRESS }))
  updater.on('download-progress', ({ percent, transferred, total }) =>
    change({
      phase: 'downloading',
      progressPercent: Number.isFinite(percent) ? percent : 0,
      transferredBytes: transferred || 0,
      totalBytes: total || 0,
      error: '',
    }),
  )
  updater.on('update-downloaded', (update) => {
    change({
      phase: 'downloaded',
      version: update.version ?? state.version,
      progressPercent: 100,
      transferredBytes: state.totalBytes || state.transferredBytes,
      error: '',
    })
    installAfterDictation()
  })
  updater.on('error', (error) => {
    console.error('App updater error', error)
    fail(error)
  })
  return updater
}

/** macOS checks the signature after the download, so an installation can also fail long after it was started. */
function fail(error: unknown): void {
  if (state.phase === 'installing') {
    setIsQuitting(false)
    // The key hook was stopped for the exit.
    updateDoubleTapListener()
  }
  change({ phase: 'error', error: errorMessage(error) })
}

function change(changes: Partial<AppUpdaterState>): AppUpdaterState {
  state = { ...state, ...changes }
  sendToWindows(['main'], 'app-updater-state', state)
  return state
}
