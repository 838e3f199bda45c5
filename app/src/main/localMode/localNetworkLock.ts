/**
 * While Local is the service mode, cancels every request of the session that the policy does not allow. The flag is stored,
 * so the lock is already on at the next launch, before any page has reported the mode.
 *
 * Node's own `fetch` does not pass the session. Code that uses it must ask `isLocalNetworkLockEnabled` itself.
 */
import type { OnBeforeRequestListenerDetails, Session } from 'electron'
import { errorMessage } from '../../shared/errors'
import type { BlockedRequest, LocalNetworkLockStats } from '../../shared/localMode'
import { addRequestFilter } from '../security/requestFilters'
import { settingsStore } from '../settingsStore'
import { evaluateLocalModeRequest } from './localNetworkPolicy'

const STORE_KEY = 'localMode.networkLockEnabled'
const MAX_RECENT_BLOCKS = 20

// Read from the store once: restoring a backup or clearing the settings must not open the lock.
let enabled: boolean | undefined
let blocked = 0
let recent: BlockedRequest[] = []

/** For the main process this also means that Local is the active service mode. */
export function isLocalNetworkLockEnabled(): boolean {
  enabled ??= settingsStore.get(STORE_KEY)
  return enabled
}

export function setLocalNetworkLockEnabled(value: boolean): void {
  if (value === isLocalNetworkLockEnabled()) return
  enabled = value
  console.info(`[localNetworkLock] ${value ? 'enabled' : 'disabled'}`)
  try {
    settingsStore.set(STORE_KEY, value)
  } catch (error) {
    // The switch holds for this run, and the main page reports the mode again at the next start.
    console.warn('[localNetworkLock] state not saved', { message: errorMessage(error) })
  }
}

export const getLocalNetworkLockStats = (): LocalNetworkLockStats => ({
  enabled: isLocalNetworkLockEnabled(),
  blocked,
  recent: [...recent],
})

export function installLocalNetworkLock(session: Session): void {
  addRequestFilter(session, mayPass)
  console.info('[localNetworkLock] installed', { enabled: isLocalNetworkLockEnabled() })
}

function mayPass({ url, resourceType }: OnBeforeRequestListenerDetails): boolean {
  if (!isLocalNetworkLockEnabled()) return true
  const { allowed, host, path } = evaluateLocalModeRequest(url)
  if (allowed) return true
  const entry = { host, path, resourceType, at: Date.now() }
  blocked++
  recent = [entry, ...recent].slice(0, MAX_RECENT_BLOCKS)
  console.warn('[localNetworkLock] blocked request while Vudedir Local is active', entry)
  return false
}
