/** Serves the Ask window's requests: the main window owns the history, the model requests and analytics. */
import i18next from 'i18next'
import { toast } from 'sonner'
import { logAnalyticsEvent } from '../../../services/analytics'
import { regenerateContextEntry, submitTypedFollowUp } from '../../../services/ask/askEntryActions'
import { buildAskRecents } from '../../../services/ask/askRecents'
import { getTranscriptionHistory } from '../../../services/settings/historySettings'
import { getStorageNamespace } from '../../../services/settings/storageNamespace'
import { on } from '../../../services/windowEvents'
import { saveLocalAskTurn } from './localAskHistory'

/** Returns the functions that end its subscriptions. */
export function connectAsk(): (() => void)[] {
  const { contextSession, localActions } = window.desktopAPI
  const announceAccount = () => localActions.setHistoryNamespace(getStorageNamespace())
  // The event below reports only later changes, so the current namespace has to be announced once
  // at the start.
  announceAccount()
  return [
    contextSession.onRegenerateEntry(regenerateEntry),
    contextSession.onSubmitTextFollowUp((text) => {
      // Nothing awaits this callback, so a rejection has to be caught here or it would go
      // unhandled.
      submitTypedFollowUp(text).catch((error) => console.error('[TYPED_FOLLOWUP] Unexpected failure', error))
    }),
    contextSession.onRecentsRequest((localOnly) => {
      // The list is built from the stored history on every request, so it includes entries added
      // since the last one.
      contextSession.sendRecents(buildAskRecents(getTranscriptionHistory(), localOnly))
    }),
    contextSession.onAnalytics(({ event, props }) => {
      // Other event names are dropped. `props` is spread last, so a `source` in it replaces
      // "desktop".
      if (event.startsWith('context_')) void logAnalyticsEvent(event, { source: 'desktop', ...props })
    }),
    localActions.onSaveTurn(saveLocalAskTurn),
    on('storage-namespace-changed', announceAccount),
  ]
}

/**
 * Failures arrive in two ways: as a result with an error code, or as an exception. The two codes
 * about the service mode produce a toast, and an exception is only logged. The promise therefore
 * does not reject, and the subscription can ignore it.
 */
async function regenerateEntry(timestamp: number): Promise<void> {
  try {
    const result = await regenerateContextEntry(timestamp)
    if (result.success) return
    if (result.error === 'LOCAL_MODE_REQUIRED') toast.error(i18next.t('settings:askWindow.errors.localModeRequired'))
    if (result.error === 'CLOUD_MODE_REQUIRED') toast.error(i18next.t('settings:askWindow.errors.cloudModeRequired'))
  } catch (error) {
    console.error('[CONTEXT_REGENERATE] Unexpected failure', error)
  }
}
