import { useEffect, useEffectEvent } from 'react'
import { restoreFromPersistentStorage } from '../../../services/localData/dataFile'
import { getStorageNamespace, saveAutoLaunchEnabled } from '../../../services/settings'
import { useSetting } from '../../hooks/useSetting'
import { useWindowEvent } from '../../hooks/useWindowEvent'

/** Brings the window's settings up to date when the page opens and after an account switch, import or wipe, then calls `onLoaded`. */
export function useSettingsLoader(onLoaded: () => void): void {
  const namespace = useSetting(getStorageNamespace)
  const reportLoaded = useEffectEvent(onLoaded)
  useEffect(() => {
    let isCurrent = true
    void restoreFromPersistentStorage()
      .then(loadSettings)
      .then(() => isCurrent && reportLoaded())
    return () => {
      isCurrent = false
    }
  }, [namespace])
  useWindowEvent('local-data-replaced', () => void loadSettings().then(onLoaded))
}

async function loadSettings(): Promise<void> {
  try {
    await window.vudedirSecureStorage.refreshApiKey()
  } catch (error) {
    console.warn('SettingsForm: Failed to refresh API key from secure storage', error)
  }
  try {
    // The user can change it in the operating system as well.
    saveAutoLaunchEnabled(await window.desktopAPI.getAutoLaunchEnabled())
  } catch (error) {
    console.warn('SettingsForm: Failed to retrieve auto launch preference from main process', error)
  }
}
