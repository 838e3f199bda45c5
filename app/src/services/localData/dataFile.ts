/** Keeps the active account's data file up to date, and brings back from it what the window storage has lost. */
import { type AppDataSnapshot, withoutDamagedFields } from '../../shared/appData'
import {
  type DataFileContent,
  openDataFile,
  persistSnapshotSoon,
  readCurrentDataFile,
  startSnapshotWriter,
  waitForSnapshotWrite,
} from '../settings/persistentSnapshot'
import { getEnablePersistentStorage } from '../settings/persistentStorageSettings'
import { getStorageNamespace, onAccountValueChange } from '../settings/storageNamespace'
import { isSyncEnabled } from '../sync/syncSwitches'
import { on } from '../windowEvents'
import { aggregateAllData, restoreAllData, SNAPSHOT_STORAGE_KEYS } from './dataManager'

const WRITE_DELAY_MS = 800
const SYNCED_LISTS = ['askMemory', 'customGlossary', 'smartGlossary', 'customCommands', 'customCommandAliases']

/** For the main window, once. From then on a change of any field in any window asks for a write. */
export function setupDataFile(): void {
  startSnapshotWriter(aggregateAllData)
  onAccountValueChange((key) => {
    if (SNAPSHOT_STORAGE_KEYS.has(key)) persistSnapshotSoon(WRITE_DELAY_MS)
  })
  on('storage-namespace-changed', () => openDataFile(restoreUnlessBehind))
  openDataFile(restoreUnlessBehind)
}

/** For the Settings page, when it opens. Never rejects. */
export async function restoreFromPersistentStorage(): Promise<void> {
  await waitForSnapshotWrite()
  await restoreUnlessBehind()
}

async function restoreUnlessBehind(): Promise<void> {
  try {
    if (!getEnablePersistentStorage()) return
    const readNamespace = getStorageNamespace()
    const file = await readCurrentDataFile(readNamespace)
    const currentNamespace = getStorageNamespace()
    if (currentNamespace !== readNamespace) {
      console.warn('Skipping persistent restore: namespace changed mid-read', { readNamespace, currentNamespace })
    } else if (file) {
      restoreAllData(restorableFields(file), readNamespace)
    }
  } catch (error) {
    console.error('Error restoring from persistent storage:', error)
  }
}

function restorableFields({ data, isNewer }: DataFileContent): AppDataSnapshot {
  const { transcriptionHistory: _restoredOnItsOwn, ...fields } = withoutDamagedFields(data)
  // Sync would take an older list for the user's edit, and delete the newer entries on every device.
  if (isSyncEnabled() && !isNewer) for (const name of SYNCED_LISTS) delete fields[name]
  return fields
}
