/** Opens the application's pages in one browser context, where they share their storage as real windows do. */
import type { BrowserContext, Page } from 'playwright-core'
import { PAGES } from '../../../scripts/localServices'
import type { WindowName } from '../../src/shared/channels'
import type { HistoryEntry } from '../../src/shared/historyEntry'
import type { ProviderMode } from '../../src/shared/providerMode'
import type { UiLanguage } from '../../src/shared/uiLanguage'
import type { UserProfile } from '../../src/shared/userProfile'
import { changeProfile, createSession, type TestAccount } from '../accounts'
import { connectBridge } from './bridge'
import type { MainProcess } from './mainProcess'
import type { Stage } from './stage'

const FILES: Record<WindowName, string> = {
  main: '',
  microphone: 'microphone.html',
  promptDropdown: 'prompt-dropdown.html',
  promptSubmenu: 'prompt-dropdown.html?view=submenu',
  tooltip: 'tooltip.html',
  ask: 'ask.html',
}

const PROFILE_MODES = { cloud: 'cloud-managed', 'bring-your-key': 'bring-your-key', local: 'local-offline' }

export interface OpenOptions {
  theme?: 'light' | 'dark'
  language?: UiLanguage
  /** 1024 × 700 when absent. */
  size?: { width: number; height: number }
  /** UTC when absent. */
  timeZone?: string
  /** Who is signed in: the test's own account when absent, nobody when null. */
  account?: TestAccount | null
  /** The service mode, on the device and in the profile. Cloud when absent. */
  mode?: ProviderMode
  /** Changes to the account's profile in the backend. */
  profile?: Partial<UserProfile>
  /** The account's settings in window storage, by key. Anything but a string is stored as JSON. */
  settings?: Record<string, unknown>
  /** The same for keys that belong to the device. */
  deviceSettings?: Record<string, unknown>
  history?: HistoryEntry[]
  /** Runs before the page loads, e.g. to set its clock. */
  prepare?: (page: Page) => Promise<unknown>
}

/** `target` is a route of the main window or the name of another window. Opening a window again replaces it. */
export type Open = (target?: `/${string}` | Exclude<WindowName, 'main'>, options?: OpenOptions) => Promise<Page>

export function createOpener(stage: Stage, context: BrowserContext, main: MainProcess, ownAccount: TestAccount): Open {
  const windows = new Map<WindowName, Page>()
  let signedIn: TestAccount | null = null

  async function prepareAccount({ account = ownAccount, mode, profile, history }: OpenOptions) {
    const inProfile = mode && { service_mode: PROFILE_MODES[mode], provider_choice: PROFILE_MODES[mode] }
    if (account !== signedIn) main.secrets.session = account && (await createSession(stage.servers, account))
    signedIn = account
    if (account) await changeProfile(stage.servers, account, { ...inProfile, ...profile })
    if (history) main.histories.set(namespaceOf(account), history)
  }

  return async (target = '/', options = {}) => {
    const { theme = 'light', language = 'en', mode, size, timeZone, settings = {}, deviceSettings } = options
    const isRoute = target.startsWith('/')
    const window = isRoute ? 'main' : (target as WindowName)
    await windows.get(window)?.close()
    await prepareAccount(options)
    main.store.set('uiLanguage', language)
    if (mode) main.answer('local-mode:get-startup-active', () => mode === 'local')

    const page = await context.newPage()
    windows.set(window, page)
    await page.emulateMedia({ colorScheme: theme })
    if (size) await page.setViewportSize(size)
    const devtools = await context.newCDPSession(page)
    await devtools.send('Emulation.setTimezoneOverride', { timezoneId: timeZone ?? 'UTC' })
    const namespace = namespaceOf(signedIn)
    await fillStorage(page, {
      'vudedir-active-namespace': namespace,
      vudedir_ui_language: language,
      ...(mode && { 'vudedir-device-provider-mode': mode }),
      ...deviceSettings,
      ...Object.fromEntries(Object.entries(settings).map(([key, value]) => [`${namespace}::${key}`, value])),
    })
    await connectBridge(page, window, main, stage.bridge)
    await options.prepare?.(page)
    await page.goto(`http://${PAGES}/${FILES[window]}${isRoute ? `#${target}` : ''}`)
    // Once its loading screen is gone, the main window has rendered and knows who is signed in.
    if (isRoute) await page.locator('main').first().waitFor()
    return page
  }
}

const namespaceOf = (account: TestAccount | null) => (account ? `user-${account.id}` : 'anon')

/** Only before the first load: a reload finds what the page has stored since. */
function fillStorage(page: Page, values: Record<string, unknown>) {
  return page.addInitScript((entries) => {
    if (location.protocol !== 'http:' || sessionStorage.getItem('storage-filled')) return
    sessionStorage.setItem('storage-filled', 'true')
    for (const [key, value] of entries)
      localStorage.setItem(key, typeof value === 'string' ? value : JSON.stringify(value))
  }, Object.entries(values))
}
