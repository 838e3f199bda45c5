import { raise } from '../windowEvents'
import { getEnablePersistentStorage } from './persistentStorageSettings'

let delayed: ReturnType<typeof setTimeout> | undefined

/** Whoever has saved data of the account calls this. It never fails. */
export async function persistSnapshotNow(): Promise<void> {
  raise('local-data-saved')
}

/** For data that is saved in bursts: one call stands for all, that long after the last. */
export function persistSnapshotSoon(delayMs: number): void {
  if (!getEnablePersistentStorage()) return
  clearTimeout(delayed)
  delayed = setTimeout(persistSnapshotNow, delayMs)
}
