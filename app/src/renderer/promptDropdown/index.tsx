/** Entry point of the prompt menu's page. With `?view=submenu` it shows the lists that open beside the menu. */
import { createRoot } from 'react-dom/client'
import { setupStorageNamespace } from '../../services/settings/storageNamespace'
import { initialiseSettingsSync } from '../../services/settingsSync'
import '../GlobalStyles.css'
import '../OverlayStyles.css'
import { buttonTranslations } from '../i18n/buttonTranslations'
import { followSavedUiLanguage, setupUiTranslations } from '../i18n/uiLanguage'
import { PromptMenuWindow } from './PromptMenuWindow'
import { PromptSubmenuWindow } from './PromptSubmenuWindow'

// The setup calls come before the first render, so the components start with storage and
// translations already set up.
setupStorageNamespace()
initialiseSettingsSync()
setupUiTranslations(buttonTranslations)
// Not awaited: the page renders at once and may change its language when the saved one has been
// read.
void followSavedUiLanguage()

/**
 * Any other value, or none, shows the main menu.
 */
const isSubmenu = new URLSearchParams(window.location.search).get('view') === 'submenu'
if (isSubmenu) document.title = 'Prompt submenu'
createRoot(document.getElementById('root') as HTMLElement).render(
  isSubmenu ? <PromptSubmenuWindow /> : <PromptMenuWindow />,
)
