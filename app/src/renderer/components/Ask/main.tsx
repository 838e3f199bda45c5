/** The Ask window's page. */
import { createRoot } from 'react-dom/client'
import { setupStorageNamespace } from '../../../services/settings/storageNamespace'
import '../../GlobalStyles.css'
import '../../OverlayStyles.css'
import { askTranslations } from '../../i18n/askTranslations'
import { followSavedUiLanguage, setupUiTranslations } from '../../i18n/uiLanguage'
import { loadTypeface } from '../../tooltip/loadTypeface'
import { AskApp } from './AskApp'

setupStorageNamespace()
setupUiTranslations(askTranslations)
// Neither this nor the typeface is awaited, so the first render does not wait for them.
void followSavedUiLanguage()
void loadTypeface()
// The cast relies on the page having an `ask-root` element; React throws without one.
createRoot(document.getElementById('ask-root') as HTMLElement).render(<AskApp />)
