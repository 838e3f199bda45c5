import { useSyncExternalStore } from 'react'

/** Whether the window is visible and has the keyboard focus. */
export const useWindowFocus = () =>
  useSyncExternalStore(followFocus, () => document.hasFocus() && document.visibilityState === 'visible')

function followFocus(onChange: () => void) {
  // `visibilitychange` bubbles from the document to the window.
  const names = ['focus', 'blur', 'visibilitychange']
  for (const name of names) window.addEventListener(name, onChange)
  return () => {
    for (const name of names) window.removeEventListener(name, onChange)
  }
}
