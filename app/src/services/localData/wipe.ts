/** Removes what this computer holds of one account. Other accounts keep their data. */
import { errorMessage } from '../../shared/errors'
import type { Outcome } from '../../shared/system'
import { clearApiKey, clearGeminiApiKey } from '../settings'
import { clearEntries, historyOf, recordingsInFallbackCopies } from '../settings/accountHistory'
import { abandonAccountData } from '../settings/persistentSnapshot'
import { getStorageNamespace, retireNamespace } from '../settings/storageNamespace'
import { stopSyncOnThisDevice } from '../sync/desktopSync'
import { raise } from '../windowEvents'

type Step = () => unknown

/** For the active account, which stays signed in. Returns whether every step succeeded. */
export async function wipeLocalData(): Promise<boolean> {
  const namespace = getStorageNamespace()
  // Sync would send the emptied lists to the account's other devices as deletions.
  await stopSyncOnThisDevice()
  return wipe(namespace)
}

async function wipe(namespace: string): Promise<boolean> {
  const { desktopAPI } = window
  const isComplete = await runSteps({
    // First, while the history still tells which recordings are this account's.
    'data file and recordings': () => desktopAPI.deletePersistentData(namespace, recordingsInFallbackCopies(namespace)),
    'window storage': () => abandonAccountData(namespace),
    history: () => clearEntries(historyOf(namespace)),
    'running work': () => raise('local-data-wiped'),
    // Without stored hotkeys the defaults apply.
    'main settings': () => desktopAPI.clearSettingsStore(namespace),
    'sync key': () => desktopAPI.syncKey.clear(namespace),
    'OpenAI key': clearApiKey,
    'Gemini key': clearGeminiApiKey,
  })
  raise('local-data-replaced')
  raise('transcription-history-updated')
  raise('prompts-changed')
  raise('settings-changed')
  applyStoredHotkeys()
  return isComplete
}

/**
 * For an account that has been deleted and signed out, which has also ended its sync. Work that is still running for it, such as a
 * dictation, stores nothing any more.
 */
export async function resetLocalAccountData(namespace: string): Promise<boolean> {
  retireNamespace(namespace)
  const [isWiped] = await Promise.all([
    wipe(namespace),
    runSteps({ 'start at login': () => window.desktopAPI.setAutoLaunchEnabled(false) }),
  ])
  return isWiped
}

/** After the main process's settings were cleared or replaced. */
export function applyStoredHotkeys(): void {
  window.desktopAPI.broadcastHotkeyChange()
  window.desktopAPI.reregisterShortcuts()
}

/** Starts the steps in one go and in their order, so that nothing can save old data between two of them. */
async function runSteps(steps: Record<string, Step>): Promise<boolean> {
  const results = Object.entries(steps).map(async ([name, step]) => {
    try {
      const outcome = (await step()) as Partial<Outcome> | undefined
      if (outcome?.success === false) throw new Error(outcome.error)
      return true
    } catch (error) {
      console.error(`Failed to delete local data: ${name}:`, errorMessage(error))
      return false
    }
  })
  return (await Promise.all(results)).every(Boolean)
}
