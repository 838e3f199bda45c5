import { useEffect, useEffectEvent } from 'react'

const QUIET_MS = 1200
const ACTIVITY_EVENTS = ['focusout', 'keydown', 'pointerdown']
const TEXT_ENTRY = 'input, textarea, select, [role="textbox"], :read-write'

/** While watching, calls back once the page has been still for a moment, with no dialog open and nobody typing. */
export function useQuietMoment(isWatching: boolean, onQuiet: () => void): void {
  const notify = useEffectEvent(onQuiet)
  useEffect(() => {
    if (!isWatching) return
    let timer: ReturnType<typeof setTimeout> | undefined
    function restart() {
      clearTimeout(timer)
      timer = setTimeout(() => isUndisturbed() && notify(), QUIET_MS)
    }
    // Menus, popovers and dialogs change `data-state` when they open or close.
    const observer = new MutationObserver(restart)
    observer.observe(document.body, { childList: true, subtree: true, attributeFilter: ['data-state'] })
    for (const name of ACTIVITY_EVENTS) document.addEventListener(name, restart, true)
    restart()
    return () => {
      clearTimeout(timer)
      observer.disconnect()
      for (const name of ACTIVITY_EVENTS) document.removeEventListener(name, restart, true)
    }
  }, [isWatching])
}

const isUndisturbed = () =>
  document.hasFocus() &&
  !document.querySelector('[role="dialog"], [role="alertdialog"]') &&
  !document.activeElement?.matches(TEXT_ENTRY)
