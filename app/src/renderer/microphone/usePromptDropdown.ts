/*
 * Opens, tracks and closes the prompt menu, which is shown through the desktop bridge rather than
 * rendered here. A right click measures the button, converts it to screen coordinates and requests
 * the menu at the size held in a ref. Visibility is set locally on opening and closing and also
 * follows the bridge's reports; while it is true, a window-wide listener waits for the closing
 * press.
 */
import { type MouseEvent, type RefObject, useCallback, useEffect, useRef, useState } from 'react'
import { getProviderMode, PROVIDER_MODE_CHANGED_EVENT } from '../../services/providers'
import { promptDropdownSize } from '../../shared/promptWindows'
import type { Size } from '../../shared/screen'
import { promptDropdownPlace } from './promptDropdownPlace'

/** The press that opened the menu is over by then. */
const OUTSIDE_PRESS_DELAY_MS = 75

/** The prompt menu of the floating button: a right click opens it beside the button, and the next press closes it. */
export function usePromptDropdown(buttonRef: RefObject<HTMLElement | null>) {
  const [isPromptDropdownVisible, setIsVisible] = useState(false)
  const menuSize = usePromptDropdownSize()

  useEffect(() => window.desktopAPI.onPromptDropdownVisibility(setIsVisible), [])

  async function handleContextMenu(event: MouseEvent) {
    event.preventDefault()
    const button = buttonRef.current?.getBoundingClientRect()
    if (!button) return
    const { desktopAPI } = window
    // Read once before the wait, so that placement and the requested size agree even if a new size
    // is reported meanwhile.
    const size = menuSize.current
    try {
      const [page, display] = await Promise.all([
        desktopAPI.getMicrophoneWindowBounds(),
        desktopAPI.getMicrophoneDisplay(),
      ])
      if (!page) return
      // The button's rectangle is relative to the page, so the window's origin is added: a window
      // at 800 and a button at 85 give 885.
      const onScreen = { x: page.x + button.x, y: page.y + button.y, width: button.width, height: button.height }
      desktopAPI.showPromptDropdown({ ...promptDropdownPlace(onScreen, size, display), ...size })
      setIsVisible(true)
    } catch (error) {
      console.error('usePromptDropdown: Error showing prompt dropdown:', error)
    }
  }

  const hidePromptDropdown = useCallback(() => {
    if (!isPromptDropdownVisible) return
    window.desktopAPI.hidePromptDropdown()
    setIsVisible(false)
  }, [isPromptDropdownVisible])

  useEffect(() => {
    if (!isPromptDropdownVisible) return
    const closeMenu = ({ button, target }: PointerEvent) => {
      // A right click on the button opens the menu anew.
      if (button !== 2 || !buttonRef.current?.contains(target as Node)) hidePromptDropdown()
    }
    // Capturing lets the press be seen even if an element inside the page stops its propagation.
    const timer = setTimeout(() => window.addEventListener('pointerdown', closeMenu, true), OUTSIDE_PRESS_DELAY_MS)
    return () => {
      // Closing within the 75 ms cancels the timer, so the listener is never left behind.
      clearTimeout(timer)
      window.removeEventListener('pointerdown', closeMenu, true)
    }
  }, [isPromptDropdownVisible, hidePromptDropdown, buttonRef])

  return { handleContextMenu, hidePromptDropdown, isPromptDropdownVisible }
}

/** As the menu last told it; its rows depend on the service mode. */
function usePromptDropdownSize() {
  const size = useRef<Size>(promptDropdownSize(getProviderMode()))
  useEffect(() => {
    const reset = () => {
      // A mode change discards the reported size, which belonged to the previous mode's rows,
      // until the menu reports again.
      size.current = promptDropdownSize(getProviderMode())
    }
    window.addEventListener(PROVIDER_MODE_CHANGED_EVENT, reset)
    const endUpdates = window.desktopAPI.onPromptDropdownSizeUpdate((reported) => {
      size.current = reported
    })
    return () => {
      window.removeEventListener(PROVIDER_MODE_CHANGED_EVENT, reset)
      endUpdates()
    }
  }, [])
  return size
}
