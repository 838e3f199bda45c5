/** The prompt menu of the floating button: a right click opens it beside the button, and the next press closes it. */
import type { MouseEvent } from 'react'
import { getProviderMode } from '../../services/providers'
import { promptDropdownSize } from '../../shared/promptWindows'
import { findButtonOnScreen } from './buttonOnScreen'
import { type MicrophoneStore, watch } from './microphoneState'
import { promptDropdownPlace } from './promptDropdownPlace'
import { createTimer } from './timer'

/** Long enough for the press that opened the menu to end. */
const OUTSIDE_PRESS_DELAY_MS = 75

/** Returns the button's right-click handler. */
export function setupPromptMenu(store: MicrophoneStore, getButton: () => HTMLElement | null, quiet: () => void) {
  async function open(event: MouseEvent): Promise<void> {
    event.preventDefault()
    quiet()
    const element = getButton()
    if (!element) return
    const size = promptDropdownSize(getProviderMode())
    try {
      const place = await findButtonOnScreen(element)
      if (place) window.desktopAPI.showPromptDropdown({ ...promptDropdownPlace(place, size), ...size })
    } catch (error) {
      console.error('The prompt menu could not be opened:', error)
    }
  }

  closeOnOutsidePress(store, getButton)
  watch(
    store,
    ({ isHidden, isPromptMenuOpen }) => isHidden && isPromptMenuOpen,
    (isLeftAlone) => {
      if (isLeftAlone) window.desktopAPI.hidePromptDropdown()
    },
  )
  return open
}

function closeOnOutsidePress(store: MicrophoneStore, getButton: () => HTMLElement | null): void {
  const timer = createTimer()
  const close = ({ button, target }: PointerEvent) => {
    // A right click on the button reopens the menu instead.
    if (button !== 2 || !getButton()?.contains(target as Node)) window.desktopAPI.hidePromptDropdown()
  }
  watch(
    store,
    ({ isPromptMenuOpen }) => isPromptMenuOpen,
    (isOpen) => {
      timer.stop()
      if (isOpen) timer.start(OUTSIDE_PRESS_DELAY_MS, () => window.addEventListener('pointerdown', close, true))
      else window.removeEventListener('pointerdown', close, true)
    },
  )
}
