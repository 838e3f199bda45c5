/** The tooltip window's page. Its texts arrive in the user's language. */
import { createRoot } from 'react-dom/client'
import type { ToastPayload } from '../../shared/toastPayload'
import { createStore } from '../../utils/store'
import '../GlobalStyles.css'
import '../OverlayStyles.css'
import { loadTypeface } from './loadTypeface'
import { TooltipWindowApp } from './TooltipWindowApp'

const store = createStore<{ notice?: ToastPayload }>({})
// Before anything is drawn: the first notice is already waiting for this page.
window.desktopAPI.onTooltipContent((_event, notice) => store.set({ notice }))
void loadTypeface()
createRoot(document.getElementById('tooltip-root') as HTMLElement).render(<TooltipWindowApp store={store} />)
