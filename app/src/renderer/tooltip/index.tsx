/** Entry point of the tooltip window's page. Its texts arrive already translated. */
import { createRoot } from 'react-dom/client'
import type { ToastPayload } from '../../shared/toastPayload'
import { createStore } from '../../utils/store'
import '../GlobalStyles.css'
import '../OverlayStyles.css'
import { loadTypeface } from './loadTypeface'
import { TooltipWindowApp } from './TooltipWindowApp'

const store = createStore<{ notice?: ToastPayload }>({})
// Subscribe before rendering: the first notice is already queued for this page.
window.desktopAPI.onTooltipContent((_event, notice) => store.set({ notice }))
void loadTypeface()
createRoot(document.getElementById('tooltip-root') as HTMLElement).render(<TooltipWindowApp store={store} />)
