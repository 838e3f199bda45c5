import { type FocusEvent, useRef } from 'react'

interface FocusHandlers {
  onFocusCapture?: (event: FocusEvent<HTMLDivElement>) => void
  onCloseAutoFocus?: (event: Event) => void
}

/**
 * Returns the focus to the control that opened a dialog. Radix does this only for its own trigger component, and our dialogs
 * are opened through state. To place the focus yourself, prevent the close event's default.
 */
export function useReturnFocus({ onFocusCapture, onCloseAutoFocus }: FocusHandlers): FocusHandlers {
  const opener = useRef<HTMLElement>(null)
  return {
    onFocusCapture(event) {
      opener.current ??= event.relatedTarget as HTMLElement | null
      onFocusCapture?.(event)
    },
    onCloseAutoFocus(event) {
      const target = opener.current
      opener.current = null
      onCloseAutoFocus?.(event)
      if (event.defaultPrevented) return
      target?.focus()
      // The opener may be gone, for instance with the row that was just deleted.
      if (document.activeElement !== target) focusPageStart()
    },
  }
}

/** Moves the focus to the page's selected tab, or else its title. Use it when the focused control disappears. */
export function focusPageStart(): void {
  const find = (selector: string) => document.querySelector<HTMLElement>(selector)
  const start = find('main [role="tab"][aria-selected="true"]') ?? find('main h1')
  start?.focus({ preventScroll: true })
}
