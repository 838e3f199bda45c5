/** Entry point of the main window's page. */
import { createRoot } from 'react-dom/client'
import { setupDataFile } from '../services/localData/dataFile'
import { setupApiKeys } from '../services/settings/apiSettings'
import { cleanupDuplicatePrompts } from '../services/settings/gptSettings'
import { setupTranscriptionHistory } from '../services/settings/historySettings'
import { setupStorageNamespace } from '../services/settings/storageNamespace'
import { initialiseSettingsSync } from '../services/settingsSync'
import './GlobalStyles.css'
import { warmUpSharedAudioGraph } from './audio/sharedAudioGraph'
import { setupUiTranslations } from './i18n/uiLanguage'
import { MainWindowRoot } from './MainWindowRoot'
import { setupAuthController } from './runtime/authController'
import { isStallMonitorEnabled } from './runtime/stallMonitor'

setupStorageNamespace()
initialiseSettingsSync()
void setupApiKeys()
setupTranscriptionHistory()
setupDataFile()
cleanupDuplicatePrompts()
setupUiTranslations()
setupAuthController()

// Only React's profiling build measures renders.
const dom = isStallMonitorEnabled() ? await import('react-dom/profiling') : { createRoot }
dom.createRoot(document.getElementById('root') as HTMLElement).render(<MainWindowRoot />)

// Last, so that it does not delay the first render.
void warmUpSharedAudioGraph()
