import { useEffect } from 'react'
import { restoreFromPersistentStorage } from '../../../services/localData/dataFile'
import { getStorageNamespace, saveAutoLaunchEnabled } from '../../../services/settings'
import { useSetting } from '../../hooks/useSetting'
import { useWindowEvent } from '../../hooks/useWindowEvent'

/** Brings the window's settings up to date when the page opens and after an account switch, import or wipe. */
export function useSettingsLoader(): void {
  const namespace = useSetting(getStorageNamespace)
  useEffect(() => {
    void restoreFromPersistentStorage().then(loadSettings)
  }, [namespace])
  useWindowEvent('local-data-replaced', () => void loadSettings())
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
