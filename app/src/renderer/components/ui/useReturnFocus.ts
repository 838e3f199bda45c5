import { useRef } from 'react'

interface FocusHandlers {
  onOpenAutoFocus?: (event: Event) => void
  onCloseAutoFocus?: (event: Event) => void
}

/**
 * Gives the focus back to the control that opened a dialog. The package does so only for its own trigger component, and our
 * dialogs are opened through state. A caller that places the focus itself prevents the closing event's default.
 */
export function useReturnFocus({ onOpenAutoFocus, onCloseAutoFocus }: FocusHandlers): FocusHandlers {
  const opener = useRef<Element>(null)
  return {
    onOpenAutoFocus(event) {
      opener.current = document.activeElement
      onOpenAutoFocus?.(event)
    },
    onCloseAutoFocus(event) {
      onCloseAutoFocus?.(event)
      if (!event.defaultPrevented && opener.current instanceof HTMLElement) opener.current.focus()
    },
  }
}
