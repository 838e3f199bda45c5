/** The Ask window's page. */
import { createRoot } from 'react-dom/client'
import { setupStorageNamespace } from '../../../services/settings/storageNamespace'
import '../../GlobalStyles.css'
import '../../OverlayStyles.css'
import { followSavedUiLanguage, setupUiTranslations } from '../../i18n/uiLanguage'
import { uiTranslations } from '../../i18n/uiTranslations'
import { loadTypeface } from '../../tooltip/loadTypeface'
import { AskApp } from './AskApp'

setupStorageNamespace()
setupUiTranslations(uiTranslations)
void followSavedUiLanguage()
void loadTypeface()
createRoot(document.getElementById('ask-root') as HTMLElement).render(<AskApp />)
