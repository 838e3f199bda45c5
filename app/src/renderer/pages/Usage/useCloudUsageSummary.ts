/*
 * Gives a component the usage summary of one user, and switches stores when the storage namespace
 * changes.
 */
import { useSyncExternalStore } from 'react'
import { cloudUsageStoreFor } from '../../../services/usage/cloudUsageStore'
import { on } from '../../../services/windowEvents'

const followAccount = (onChange: () => void) => on('storage-namespace-changed', onChange)

export function useCloudUsageSummary(userId: string | null | undefined) {
  // React compares snapshots by identity, so the lookup must return the same store until the
  // account changes.
  const store = useSyncExternalStore(followAccount, () => cloudUsageStoreFor(userId))
  return { ...useSyncExternalStore(store.subscribe, store.getSnapshot), refreshSummary: store.refresh }
}
