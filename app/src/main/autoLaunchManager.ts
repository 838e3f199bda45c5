/**
 * Start at login. Users can also switch it in the system's settings, and the system can refuse a change. So the stored and
 * returned value follows the system, which is told of a change only when the user makes it here.
 */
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

/** Call once, when the application is ready. Turns start at login on for a new installation. */
export async function initializeAutoLaunch(): Promise<void> {
  const mode = getAutoLaunchMode()
  if (mode === 'dev') removeStaleDevRunEntries()
  if (mode === 'dev' || mode === 'unsupported') return
  const system = readSystem()
  if (!settingsStore.has(STORE_KEY) && !system.isEnabled && !system.isSwitchedOff) {
    await setAutoLaunchEnabled(true)
    return
  }
  const owner = mode === 'login-item' ? 'the login item' : 'Windows StartupTask'
  console.info(`AutoLaunchManager: reconciled with ${owner} on startup.`, { ...system, effective: follow(system) })
}

export function isAutoLaunchEnabled(): boolean {
  const mode = getAutoLaunchMode()
  return !app.isReady() || mode === 'unsupported' || mode === 'dev' ? readSaved() : follow(readSystem())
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
    enabled: isTask ? follow(describeTask(startupTaskState)) : isAutoLaunchEnabled(),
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

interface SystemState {
  /** Null when it cannot be read. */
  isEnabled: boolean | null
  /** By the user in the system's settings, or by a policy. */
  isSwitchedOff: boolean
  /** For the log. */
  startupTaskState?: string
}

const readSystem = (): SystemState =>
  getAutoLaunchMode() === 'login-item' ? readLoginItem() : describeTask(readStartupTaskState(STARTUP_TASK_ID))

const describeTask = (state: number | null): SystemState => ({
  isEnabled: state === null ? null : isEnabledState(state),
  isSwitchedOff: isBlockedState(state),
  startupTaskState: describeState(state),
})

function loginItem() {
  const { execPath, platform } = process
  // On Windows, Electron reads the path as a command line, which an unquoted space would end.
  return { path: platform === 'win32' ? `"${execPath}"` : execPath, args: [] }
}
const describeBuild = () => ({ platform: process.platform, appPackaged: app.isPackaged })

function readLoginItem(): SystemState {
  try {
    const item = app.getLoginItemSettings(loginItem())
    return process.platform === 'win32'
      ? // `openAtLogin` ignores that the user can switch an entry off in the Task Manager, which keeps it in the list.
        { isEnabled: item.executableWillLaunchAtLogin, isSwitchedOff: item.launchItems.some(({ enabled }) => !enabled) }
      : { isEnabled: item.openAtLogin, isSwitchedOff: item.status === 'requires-approval' }
  } catch (error) {
    console.error('AutoLaunchManager: Failed to read native login item settings.', error)
    return { isEnabled: null, isSwitchedOff: false }
  }
}

function setLoginItem(requested: boolean): boolean {
  try {
    app.setLoginItemSettings({ openAtLogin: requested, ...loginItem() })
    const nativeOpenAtLogin = readLoginItem().isEnabled ?? readSaved()
    const details = { requested, ...loginItem(), nativeOpenAtLogin, ...describeBuild() }
    console.info('AutoLaunchManager: setLoginItemSettings applied.', details)
    return nativeOpenAtLogin
  } catch (error) {
    console.error('AutoLaunchManager: Failed to apply auto launch setting.', error)
    return false
  }
}

async function switchStartupTask(requested: boolean): Promise<boolean> {
  const result = await setStartupTaskEnabled(STARTUP_TASK_ID, requested)
  const details = { requested, taskId: STARTUP_TASK_ID, packageFamilyName: getPackageFamilyName(), ...result }
  console.info('AutoLaunchManager: Store build, auto launch applied via StartupTask.', details)
  // A switch that failed says nothing about the task, which may still be on.
  return result.ok ? result.enabled : isAutoLaunchEnabled()
}

/** Stores the system's state. If that could not be read, the stored value stands. */
function follow({ isEnabled }: SystemState): boolean {
  if (isEnabled !== null && isEnabled !== settingsStore.get(STORE_KEY)) save(isEnabled)
  return isEnabled ?? readSaved()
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
