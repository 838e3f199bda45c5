import { onOff, setting } from './setting'

/** The windows' copy of the start-at-login setting. The operating system holds the actual state. */
const autoLaunch = setting({ key: 'autoLaunchEnabled', scope: 'account', stored: 'text', fallback: true, ...onOff })

export function getAutoLaunchEnabled(): boolean {
  try {
    return autoLaunch.get()
  } catch (error) {
    console.warn('Failed to read whether the application starts at login', error)
    return true
  }
}

export function saveAutoLaunchEnabled(enabled: boolean): void {
  try {
    autoLaunch.save(enabled)
  } catch (error) {
    console.warn('Failed to save whether the application starts at login', error)
  }
}
