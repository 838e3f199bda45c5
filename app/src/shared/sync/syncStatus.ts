export interface SyncStatus {
  state: 'off' | 'needs-recovery-key' | 'syncing' | 'idle' | 'error'
  lastSyncedAt: number | null
  /** Why the last run failed, or why sync turned itself off. */
  error: string | null
}
