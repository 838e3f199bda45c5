/** Shows the button's notices in the tooltip window: the button's own window is only as large as the button. */
import i18next from 'i18next'
import type { ToastPayload } from '../../shared/toastPayload'
import { findButtonOnScreen } from './buttonOnScreen'
import { measureToast } from './measureToast'
import { type MicrophoneStore, visibleNotice, watch } from './microphoneState'
import { computeTooltipPosition, largestTooltip } from './tooltipPosition'

/**
 * The notice is recognised by object identity, both in watch and in the check after measuring.
 * visibleNotice must therefore return the stored object itself: a copy would look like a new
 * notice at every state change, and show would give up before drawing it.
 */
export function showNotices(store: MicrophoneStore, getButton: () => HTMLElement | null): void {
  const api = window.desktopAPI

  async function show(notice: ToastPayload): Promise<void> {
    const element = getButton()
    const place = element && (await findButtonOnScreen(element))
    if (!place) return
    const dismissLabel = i18next.t(
      notice.cancelOnDismiss ? 'promptDropdown:floatingButton.cancel' : 'promptDropdown:tooltipActions.dismiss',
    )
    const toast = { ...notice, dismissLabel }
    const largest = largestTooltip(place.workArea)
    const needed = await measureToast(toast, largest.width)
    // The notice may have been replaced or cleared in the meantime.
    if (visibleNotice(store.get()) !== notice) return

    console.log('The floating button shows a notice of', notice.message.length, 'characters')
    // Only the height is limited here, because the width was already limited during measuring. A
    // notice that is cut off becomes scrollable.
    const size = { width: needed.width, height: Math.min(needed.height, largest.height) }
    const { x, y } = computeTooltipPosition(place, size)
    // Size, position and content are sent before the window is made visible, so that a hidden
    // window does not appear with the previous notice.
    api.setTooltipWindowSize(size.width, size.height)
    api.setTooltipWindowPosition(x, y)
    api.sendTooltipContent({ ...toast, isScrollable: needed.height > size.height })
    api.setTooltipWindowVisibility(true)
  }

  watch(store, visibleNotice, (notice) => {
    if (notice) show(notice).catch((error) => console.error('A notice could not be shown:', error))
    else api.setTooltipWindowVisibility(false)
  })
}
