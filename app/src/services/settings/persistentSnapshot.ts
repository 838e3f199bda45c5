import { getEnablePersistentStorage } from './persistentStorageSettings'

/** Raised whenever data of the account has been saved on this device. */
export const LOCAL_DATA_SAVED_EVENT = 'local-data-saved'

let delayed: ReturnType<typeof setTimeout> | undefined

/** Whoever has saved data of the account calls this. It never fails. */
export async function persistSnapshotNow(): Promise<void> {
  window.dispatchEvent(new CustomEvent(LOCAL_DATA_SAVED_EVENT))
}

/** For data that is saved in bursts: one call stands for all, that long after the last. */
export function persistSnapshotSoon(delayMs: number): void {
  if (!getEnablePersistentStorage()) return
  clearTimeout(delayed)
  delayed = setTimeout(persistSnapshotNow, delayMs)
}
