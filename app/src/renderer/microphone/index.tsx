/** Entry point of the floating button's page. The main window does the recording; this page only shows its state. */
import { createRoot } from 'react-dom/client'
import { setupStorageNamespace } from '../../services/settings/storageNamespace'
import { initialiseSettingsSync } from '../../services/settingsSync'
import '../GlobalStyles.css'
import '../OverlayStyles.css'
import { buttonTranslations } from '../i18n/buttonTranslations'
import { followSavedUiLanguage, setupUiTranslations } from '../i18n/uiLanguage'
import { createButtonActions } from './buttonActions'
import { followButtonSettings } from './buttonSettings'
import { createQuiet, offerHints } from './hints'
import { createLongPressDrag } from './longPressDrag'
import { MicrophoneFloatingElement } from './MicrophoneFloatingElement'
import { followMenus } from './menus'
import { createMicrophoneStore } from './microphoneState'
import { showNotices } from './noticeWindow'
import { setupPlacement } from './placement'
import { followPointer } from './pointer'
import { setupPromptMenu } from './promptMenu'
import { followRecordings } from './recordingEvents'
import { followTranscriptions } from './transcriptionNotices'

// Storage, settings and translations are set up first, because the functions called below start
// reading the settings at once.
setupStorageNamespace()
initialiseSettingsSync()
setupUiTranslations(buttonTranslations)
// Not awaited, so the button need not wait for the saved language. `followButtonSettings` reads
// its texts again when the language changes.
void followSavedUiLanguage()

const store = createMicrophoneStore()
/**
 * Has the shape of a React ref but is created outside React, so that the modules below can share
 * it. It is null until the button is rendered.
 */
const buttonRef = { current: null as HTMLDivElement | null }
/**
 * A getter, because the element does not exist yet when it is handed out.
 */
const getButton = () => buttonRef.current

followRecordings(store)
followTranscriptions(store)
followButtonSettings(store)
followMenus(store)
offerHints(store)
setupPlacement()
followPointer(store, getButton)
showNotices(store, getButton)

/**
 * The actions and the rendered element must share this one object: the element feeds it pointer
 * events, and the actions ask it whether a click is really the end of a drag.
 */
const drag = createLongPressDrag(store, getButton)
/**
 * Shared by the click actions and the prompt menu, so that they use one quiet timer.
 */
const quiet = createQuiet(store)
const actions = createButtonActions(store, { getButton, drag, quiet })
const openPromptMenu = setupPromptMenu(store, getButton, quiet)
createRoot(document.getElementById('microphone-root') as HTMLElement).render(
  <MicrophoneFloatingElement {...{ store, buttonRef, actions, drag, openPromptMenu }} />,
)
