/*
 * Keeps a renderer copy of the main process's updater state and derives the button from it. The
 * first read, the pushed changes and the answer to `startUpdate` all write the same state, so
 * `actionFor` needs only the latest value. An error phase also raises a toast, once for as long as
 * its message stays the same.
 */
import type { TFunction } from 'i18next'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { type AppUpdaterState, DEFAULT_APP_UPDATER_STATE } from '../../../shared/system'

export interface UpdaterPrimaryAction {
  label: string
  hint?: string
  /** Replaces the label where the percentage is shown separately. */
  statusLabel?: string
  /** From 0 to 100. */
  progress?: number
  onClick?: () => void
  disabled: boolean
}

/** Follows the main process's updater, and turns its phase into the main button of the update notices. */
export function useAppUpdater(platform: string) {
  const { t } = useTranslation('updates')
  const [updaterState, setUpdaterState] = useState(DEFAULT_APP_UPDATER_STATE)

  useEffect(() => {
    const { getState, onStateChange } = window.desktopAPI.appUpdater
    getState().then(setUpdaterState, () => {})
    return onStateChange((state) => setUpdaterState(state ?? DEFAULT_APP_UPDATER_STATE))
  }, [])

  const failure = updaterState.phase === 'error' ? updaterState.error : ''
  useEffect(() => {
    // The update client appends response headers and a stack to its message.
    if (failure) toast.error(failure.split('\n')[0])
  }, [failure])

  async function startUpdate() {
    if (platform !== 'darwin') return
    try {
      // A resolved answer goes into the state, so an error phase in it is reported by the effect
      // above. Only a rejected call gets the generic toast.
      setUpdaterState(await window.desktopAPI.appUpdater.checkAndDownload())
    } catch {
      toast.error(t('startFailed'))
    }
  }

  const isSupported = platform === 'darwin' && updaterState.supported
  return { updaterState, startUpdate, primaryAction: isSupported ? actionFor(updaterState, startUpdate, t) : undefined }
}

function actionFor(
  { phase, progressPercent }: AppUpdaterState,
  startUpdate: () => void,
  t: TFunction<'updates'>,
): UpdaterPrimaryAction {
  switch (phase) {
    case 'checking':
      return { label: t('action.checking'), disabled: true }
    case 'available':
      return { label: t('action.downloading'), disabled: true }
    case 'downloading': {
      const busy = { statusLabel: t('action.downloadingStatus'), disabled: true }
      // Without a finite number there is no `progress` at all, since NaN would pass through both
      // the rounding and the clamping below.
      if (!Number.isFinite(progressPercent)) return { ...busy, label: t('action.downloading') }
      // Gives a whole number within range: 45.6 becomes 46, and 100.7 becomes 100.
      const progress = Math.min(100, Math.max(0, Math.round(progressPercent)))
      return { ...busy, label: t('action.downloadingPercent', { progress }), progress }
    }
    case 'downloaded':
    case 'installing':
      return { label: t('action.installing'), hint: t('action.installingHint'), disabled: true }
    // Any other phase, 'error' among them, leaves the button enabled, so a failed update can be
    // started again.
    default:
      return { label: t('action.update'), onClick: startUpdate, disabled: false }
  }
}
