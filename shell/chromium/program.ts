import { accessSync, constants, mkdirSync, readFileSync, readlinkSync, writeFileSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const PROFILE_WAIT_MS = 8000

export function findChromium(path = process.env.PATH ?? ''): string | undefined {
  return NAMES.flatMap((name) => path.split(delimiter).map((folder) => join(folder, name))).find(isExecutable)
}

function isExecutable(file: string): boolean {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

export function switchesFor(profile: string, extra: readonly string[]): string[] {
  return [
    `--user-data-dir=${profile}`,
    '--remote-debugging-pipe',
    ...['--no-first-run', '--no-default-browser-check', '--test-type', '--noerrdialogs', '--hide-crash-restore-bubble'],
    ...['--disable-background-networking', '--disable-component-update', '--disable-sync', '--password-store=basic'],
    '--disable-popup-blocking',
    // The shell positions windows in X11 coordinates, even on a Wayland desktop.
    ...['--ozone-platform=x11', '--force-device-scale-factor=1'],
    // Hidden windows keep running, as the application requests with `backgroundThrottling: false`.
    ...['--disable-backgrounding-occluded-windows', '--disable-renderer-backgrounding'],
    '--disable-background-timer-throttling',
    // file: pages share their storage, and may play and record without a user gesture.
    ...['--allow-file-access-from-files', '--autoplay-policy=no-user-gesture-required'],
    '--use-fake-ui-for-media-stream',
    // Chromium's sandbox does not work as root.
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ...extra,
  ]
}

/**
 * A second browser on the same profile would only ask the first for a window. After a run is killed, the old browser
 * needs a moment to notice and exit.
 */
export async function prepareProfile(profile: string): Promise<void> {
  const lock = join(profile, 'SingletonLock')
  const end = Date.now() + PROFILE_WAIT_MS
  while (ownerRuns(lock)) {
    if (Date.now() > end) throw new Error(`Another browser still uses the profile ${profile}.`)
    await delay(50)
  }
  const file = join(profile, 'Default', 'Preferences')
  const stored = readPreferences(file)
  // Let the window manager draw the frames.
  const browser = { ...stored.browser, custom_chrome_frame: false }
  // Never offer to translate a page or to save an API key as a password, and never announce a download.
  const noBubbles = {
    translate: { enabled: false },
    credentials_enable_service: false,
    download_bubble: { partial_view_enabled: false },
  }
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, JSON.stringify({ ...stored, browser, ...noBubbles }))
}

function readPreferences(file: string): { browser?: object } {
  try {
    return JSON.parse(readFileSync(file, 'utf8'))
  } catch {
    return {}
  }
}

/** The lock is a symlink to "hostname-pid". */
function ownerRuns(lock: string): boolean {
  try {
    process.kill(Number(readlinkSync(lock).split('-').at(-1)), 0)
    return true
  } catch {
    return false
  }
}
