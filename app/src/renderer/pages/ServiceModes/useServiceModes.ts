/*
 * Decides what a click on a service mode's card does and carries out the switch. A click goes
 * through selectServiceMode, which either switches at once or opens a dialog whose submission
 * comes back through the returned functions. Both routes end in runSwitch, which lets one switch
 * run at a time, closes the dialog on success and leaves it open on failure. Navigation follows a
 * completed switch. A failed read of the profile or of a model's status does not abort the
 * selection: it leads to a dialog or to the models tab.
 */
import { useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { toast } from 'sonner'
import { getProfile } from '../../../services/account/supabase'
import { logAnalyticsEvent } from '../../../services/analytics'
import { errorCode, readError } from '../../../shared/errors'
import type { ProviderMode } from '../../../shared/providerMode'
import { MODELS_TAB } from '../../components/LocalModels/modelsTab'
import { isActiveModelInstalled } from '../../components/LocalModels/useLocalLlm'
import { useProviderMode } from '../../hooks/useProviderMode'
import { useAudio } from '../../providers/AudioProvider'
import {
  DICTATION_BUSY,
  enterCloudMode,
  enterLocalMode,
  enterOwnKeyMode,
  runServiceModeSwitch,
} from './serviceModeSwitch'

type OpenDialog = { mode: 'cloud'; region: string; isFromLocal: boolean } | { mode: 'bring-your-key' | 'local' }

/** What a click on a mode's card leads to: a switch at once, or that mode's dialog first. */
export function useServiceModes() {
  const { t } = useTranslation('providers')
  const navigate = useNavigate()
  const { isDictationBusy } = useAudio()
  const currentMode = useProviderMode()
  const [dialog, setDialog] = useState<OpenDialog>()
  const [error, setError] = useState('')
  const [isApplying, setApplying] = useState(false)
  // Refs, because a second click can arrive before the next render.
  const isSelecting = useRef(false)
  const isSwitching = useRef(false)

  /** Returns whether the mode was switched. A refusal is shown here; other failures go to `onFailure`. */
  async function runSwitch(step: () => unknown, onFailure: (error: unknown) => void): Promise<boolean> {
    // A call made during a running switch gets false without touching the error or the dialog, so
    // its caller neither navigates nor reports anything.
    if (isSwitching.current) return false
    isSwitching.current = true
    setApplying(true)
    setError('')
    try {
      await runServiceModeSwitch(isDictationBusy, step)
      setDialog(undefined)
      return true
    } catch (failure) {
      if (errorCode(failure) === DICTATION_BUSY) toast.info(t('page.dictationBusy'))
      else {
        console.error('Failed to switch the service mode', failure)
        onFailure(failure)
      }
      return false
    } finally {
      isSwitching.current = false
      setApplying(false)
    }
  }

  async function switchToCloud(region: string, acceptedAt?: string): Promise<void> {
    const isSwitched = await runSwitch(
      () => enterCloudMode(region, acceptedAt),
      (failure) => {
        setError(readError(failure).message || t('errors.routingSaveFailed'))
        // A direct switch from the card has no dialog, so one is opened to hold the message. A
        // dialog that is already open is kept as it is. isFromLocal is false because the direct
        // route is not taken from Local mode.
        setDialog((open) => open ?? { mode: 'cloud', region, isFromLocal: false })
      },
    )
    if (isSwitched) navigate('/')
  }

  async function switchToOwnKey(): Promise<void> {
    const showError = (failure: unknown) => setError(readError(failure).message || t('errors.switchModeFailed'))
    if (await runSwitch(enterOwnKeyMode, showError)) navigate('/')
  }

  async function switchToLocal({ destination }: { destination?: string } = {}): Promise<boolean> {
    const showError = () => (dialog ? setError : toast.error)(t('errors.switchModeFailed'))
    // The target is settled before the switch. Without a given destination, a missing text model
    // leads to the models tab, and the toast's description follows the same choice.
    const target = destination ?? ((await isTextModelReady()) ? '/' : MODELS_TAB)
    if (!(await runSwitch(enterLocalMode, showError))) return false
    const description = t(target === MODELS_TAB ? 'localOn.chooseTextModel' : 'localOn.ready')
    toast.success(t('localOn.title'), { description, duration: 7000 })
    navigate(target)
    return true
  }

  async function selectCloud(): Promise<void> {
    const profile = await readProfile()
    const region = profile?.region_preference
    // Leaving Local mode always needs a confirmation, because audio is then uploaded.
    const isFromLocal = currentMode === 'local'
    // A user with region 'us' and both acceptances switches at once from 'bring-your-key', but
    // gets the dialog with 'us' from 'local'. An unreadable profile gives the dialog with 'eu'.
    if (!isFromLocal && region && profile.tos_accepted_at && profile.privacy_accepted_at) await switchToCloud(region)
    else setDialog({ mode: 'cloud', region: region || 'eu', isFromLocal })
  }

  async function selectLocal(): Promise<void> {
    if (await isSpeechModelInstalled()) {
      await switchToLocal()
      return
    }
    void logAnalyticsEvent('settings_changed', { setting: 'local_mode_setup_opened', model_installed: false })
    setDialog({ mode: 'local' })
  }

  async function selectServiceMode(mode: ProviderMode): Promise<void> {
    if (mode === currentMode || isSelecting.current || isSwitching.current) return
    if (isDictationBusy()) return void toast.info(t('page.dictationBusy'))
    // Covers the reads in selectCloud and selectLocal, which are awaited before runSwitch sets its
    // own flag. Without it a double click could start two selections.
    isSelecting.current = true
    setError('')
    try {
      if (mode === 'cloud') await selectCloud()
      else if (mode === 'local') await selectLocal()
      else setDialog({ mode })
    } finally {
      isSelecting.current = false
    }
  }

  return {
    currentMode,
    dialog,
    /** Why the last attempt from the open dialog failed. */
    error,
    isApplying,
    // Ignored during a switch, so that a failure still finds the dialog it came from.
    closeDialog: () => void (isSwitching.current || setDialog(undefined)),
    selectServiceMode,
    submitDataRouting: ({ region }: { region: string }) => switchToCloud(region, new Date().toISOString()),
    switchToOwnKey,
    switchToLocal,
  }
}

async function readProfile() {
  try {
    const { profile, error } = await getProfile()
    // A returned error is thrown so that it ends in the same catch as a rejected call.
    if (error) throw error
    return profile
  } catch (error) {
    console.warn('Failed to load routing preference before switching to Cloud', error)
    return null
  }
}

async function isSpeechModelInstalled(): Promise<boolean> {
  try {
    const { models } = await window.desktopAPI.localAsr.getStatus()
    // Only the first model in the list counts. An empty list gives false and so leads to the setup
    // dialog.
    return models[0]?.status.state === 'installed'
  } catch (error) {
    console.warn('Failed to read the local model status', error)
    return false
  }
}

async function isTextModelReady(): Promise<boolean> {
  try {
    return isActiveModelInstalled(await window.desktopAPI.localLlm.getStatus())
  } catch (error) {
    console.warn('Failed to read the text model status', error)
    return false
  }
}
