/** Entry point of the main window's page. */
import { createRoot } from 'react-dom/client'
import { restoreActiveAccount } from '../services/account/activeAccount'
import { setupDataFile } from '../services/localData/dataFile'
import { cleanUpRecordings } from '../services/oldRecordings'
import { setupApiKeys } from '../services/settings/apiSettings'
import { cleanupDuplicatePrompts } from '../services/settings/gptSettings'
import { setupTranscriptionHistory } from '../services/settings/historySettings'
import { repeatLostWipes } from '../services/settings/persistentSnapshot'
import { setupStorageNamespace } from '../services/settings/storageNamespace'
import { initialiseSettingsSync } from '../services/settingsSync'
import './GlobalStyles.css'
import { warmUpSharedAudioGraph } from './audio/sharedAudioGraph'
import { setupUiTranslations } from './i18n/uiLanguage'
import { uiTranslations } from './i18n/uiTranslations'
import { MainWindowRoot } from './MainWindowRoot'
import { setupAuthController } from './runtime/authController'
import { isStallMonitorEnabled } from './runtime/stallMonitor'

restoreActiveAccount()
setupStorageNamespace()
repeatLostWipes()
initialiseSettingsSync()
void setupApiKeys()
setupTranscriptionHistory()
setupDataFile()
void cleanUpRecordings()
cleanupDuplicatePrompts()
setupUiTranslations(uiTranslations)
setupAuthController()
window.desktopAPI.onMainWindowHidden((isHidden) =>
  document.documentElement.toggleAttribute('data-window-hidden', isHidden),
)

// Only React's profiling build measures renders. No top-level await here: with one, the bundler stops merging shared
// modules, and every window loads several times as many files.
if (isStallMonitorEnabled()) void import('react-dom/profiling').then(render)
else render({ createRoot })

function render(dom: { createRoot: typeof createRoot }): void {
  dom.createRoot(document.getElementById('root') as HTMLElement).render(<MainWindowRoot />)
}

// Creating the audio context blocks the page while the sound device is queried, so the first paint goes first.
requestIdleCallback(warmUpSharedAudioGraph, { timeout: 1000 })
