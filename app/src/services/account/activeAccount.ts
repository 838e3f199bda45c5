import { PROVIDER_MODE_KEY } from '../providers'
import { isDurableFileBehind, readDurableValues, setDurableItems } from '../settings/durableValues'
import { DEVICE_KEY } from '../settings/storageNamespace'
import { DEVICE_PROFILE_KEY } from './deviceProfile'

const KEYS = [DEVICE_KEY, DEVICE_PROFILE_KEY, PROVIDER_MODE_KEY]

/**
 * For the main window, before it reads any setting. After a power cut the window storage can still name an account that was signed out
 * or replaced, and a service that the user has left: it would open that account's data, or send speech to that service.
 */
export function restoreActiveAccount(): void {
  const { localStorage } = window
  const values = readDurableValues()
  // Earlier versions wrote no such file.
  if (!(DEVICE_KEY in values) || isDurableFileBehind()) {
    setDurableItems(Object.fromEntries(KEYS.map((key) => [key, localStorage.getItem(key)])))
    return
  }
  for (const key of KEYS) if (values[key] !== undefined) localStorage.setItem(key, values[key])
  if (!(DEVICE_PROFILE_KEY in values)) localStorage.removeItem(DEVICE_PROFILE_KEY)
}
