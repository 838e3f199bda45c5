/** Start at login. The system can refuse a change, so the stored and returned value is the state it applied. */
import { app, shell } from 'electron'
import { errorMessage } from '../shared/errors'
import type { AutoLaunchSupport } from '../shared/system'
import { getPackageFamilyName, readStartupTaskState, removeStaleDevRunEntries } from './autoLaunch/windowsRegistry'
import { settingsStore } from './settingsStore'
import {
  describeState,
  hasPackageIdentity,
  isBlockedState,
  isEnabledState,
  setStartupTaskEnabled,
} from './utils/appxStartupTask'

/** Must match the id in the Store package's manifest. */
export const STARTUP_TASK_ID = 'VudedirStartup'
const STORE_KEY = 'autoLaunchEnabled'

function getAutoLaunchMode(): AutoLaunchSupport['mode'] {
  if (process.platform === 'linux') return 'unsupported'
  if (!app.isPackaged) return 'dev'
  return hasPackageIdentity() ? 'appx-startup-task' : 'login-item'
}

/** Call once, when the application is ready. */
export async function initializeAutoLaunch(): Promise<void> {
  if (getAutoLaunchMode() !== 'appx-startup-task') {
    await applyAutoLaunchSetting(readSaved())
    return
  }
  // Users can also switch the task in Windows, so only a new installation turns it on.
  const state = readStartupTaskState(STARTUP_TASK_ID)
  if (!settingsStore.has(STORE_KEY) && !isBlockedState(state) && !isEnabledState(state)) {
    await setAutoLaunchEnabled(true)
    return
  }
  const outcome = { startupTaskState: describeState(state), effective: followStartupTask(state) }
  console.info('AutoLaunchManager: reconciled with Windows StartupTask on startup.', outcome)
}

export function isAutoLaunchEnabled(): boolean {
  const mode = getAutoLaunchMode()
  if (!app.isReady() || mode === 'unsupported' || mode === 'dev') return readSaved()
  return mode === 'login-item' ? follow(readLoginItem()) : followStartupTask(readStartupTaskState(STARTUP_TASK_ID))
}

/** Returns the state that took effect, or the requested one while the application is not ready. */
export async function setAutoLaunchEnabled(enabled: unknown): Promise<boolean> {
  const requested = Boolean(enabled)
  if (!app.isReady()) {
    save(requested)
    void app.whenReady().then(() => applyAutoLaunchSetting(requested))
    return requested
  }
  const applied = await applyAutoLaunchSetting(requested)
  save(applied)
  if (applied !== requested) {
    const details = { requested, applied, mode: getAutoLaunchMode(), ...describeBuild() }
    console.warn('AutoLaunchManager: OS did not accept the requested auto launch state.', details)
  }
  return applied
}

/** Returns whether the application starts at login afterwards. */
async function applyAutoLaunchSetting(requested: boolean): Promise<boolean> {
  switch (getAutoLaunchMode()) {
    case 'login-item':
      return setLoginItem(requested)
    case 'appx-startup-task':
      return switchStartupTask(requested)
    case 'dev':
      removeStaleDevRunEntries()
      return false
    case 'unsupported':
      return false
  }
}

export function getAutoLaunchSupport(): AutoLaunchSupport {
  const mode = getAutoLaunchMode()
  const isTask = mode === 'appx-startup-task'
  const startupTaskState = isTask ? readStartupTaskState(STARTUP_TASK_ID) : null
  return {
    mode,
    togglable: isTask || mode === 'login-item',
    enabled: isTask ? followStartupTask(startupTaskState) : isAutoLaunchEnabled(),
    managedExternally: isTask,
    startupTaskState,
    blockedByUser: isBlockedState(startupTaskState),
  }
}

/** Returns whether Windows opened its page of start-up apps. */
export async function openAutoLaunchSettings(): Promise<boolean> {
  if (getAutoLaunchMode() !== 'appx-startup-task') return false
  try {
    await shell.openExternal('ms-settings:startupapps')
    return true
  } catch (error) {
    console.error('AutoLaunchManager: Failed to open Windows startup apps settings.', error)
    return false
  }
}

const loginItem = () => ({ path: process.execPath, args: [] })
const describeBuild = () => ({ platform: process.platform, appPackaged: app.isPackaged })

function setLoginItem(requested: boolean): boolean {
  try {
    app.setLoginItemSettings({ openAtLogin: requested, ...loginItem() })
    const nativeOpenAtLogin = readLoginItem() ?? readSaved()
    const details = { requested, ...loginItem(), nativeOpenAtLogin, ...describeBuild() }
    console.info('AutoLaunchManager: setLoginItemSettings applied.', details)
    return nativeOpenAtLogin
  } catch (error) {
    console.error('AutoLaunchManager: Failed to apply auto launch setting.', error)
    return false
  }
}

function readLoginItem(): boolean | null {
  try {
    return app.getLoginItemSettings(loginItem()).openAtLogin
  } catch (error) {
    console.error('AutoLaunchManager: Failed to read native login item settings.', error)
    return null
  }
}

async function switchStartupTask(requested: boolean): Promise<boolean> {
  const result = await setStartupTaskEnabled(STARTUP_TASK_ID, requested)
  const details = { requested, taskId: STARTUP_TASK_ID, packageFamilyName: getPackageFamilyName(), ...result }
  console.info('AutoLaunchManager: Store build, auto launch applied via StartupTask.', details)
  // A switch that failed says nothing about the task, which may still be on.
  return result.ok ? result.enabled : isAutoLaunchEnabled()
}

const followStartupTask = (state: number | null) => follow(state === null ? null : isEnabledState(state))

/** Stores the system's state. If that could not be read, the stored value stands. */
function follow(inEffect: boolean | null): boolean {
  if (inEffect !== null && inEffect !== readSaved()) save(inEffect)
  return inEffect ?? readSaved()
}

function readSaved(): boolean {
  const stored = settingsStore.getStored(STORE_KEY)
  return typeof stored === 'boolean' ? stored : getAutoLaunchMode() === 'login-item'
}

function save(enabled: boolean): void {
  try {
    settingsStore.set(STORE_KEY, enabled)
  } catch (error) {
    console.warn('AutoLaunchManager: Failed to store the auto launch state.', errorMessage(error))
  }
}
