let lastRightClick = { x: 0, y: 0 }

type Tell = (question: string, ...values: unknown[]) => void

/** Ctrl shortcuts for which Chromium opens its own windows, dialogs or side panels. */
const BROWSER_KEYS = new Set(['d', 'f', 'g', 'h', 'j', 'n', 'o', 'p', 's', 't', 'u'])

/**
 * An Electron page has no browser UI: the application alone provides shortcuts and context menus, and decides about
 * closing. Events that the page handles itself are left alone.
 */
export function suppressBrowserHabits(tell: Tell): void {
  window.close = () => tell('close')

  listenLast('keydown', (event) => {
    if (event.defaultPrevented || !event.ctrlKey || event.altKey) return
    const key = event.key.toLowerCase()
    if (key === 'w') tell('close')
    if (key === 'w' || BROWSER_KEYS.has(key)) event.preventDefault()
  })

  listenLast('contextmenu', (event) => {
    lastRightClick = { x: event.clientX, y: event.clientY }
    if (event.defaultPrevented) return
    event.preventDefault()
    const target = event.target as HTMLElement
    const field = target.closest('input, textarea')
    tell('context menu', {
      x: event.clientX,
      y: event.clientY,
      isEditable: target.isContentEditable || (field !== null && !field.hasAttribute('readonly')),
      selectionText: String(getSelection() ?? ''),
      linkURL: target.closest('a')?.href ?? '',
      pageURL: location.href,
    })
  })

  // Dragging the page's title bar moves the window.
  listenLast('mousedown', (event) => {
    if (event.defaultPrevented || event.button !== 0 || !isTitleBar(event.target as Element)) return
    event.preventDefault()
    tell('drag window')
  })
}

/** Where to show a menu that the application opens without a position. */
export function menuPlace(): { x: number; y: number } {
  return lastRightClick
}

/** Runs after all of the page's listeners, whenever they were added. */
function listenLast<Type extends keyof WindowEventMap>(
  type: Type,
  listener: (event: WindowEventMap[Type]) => void,
): void {
  const moveToEnd = () => {
    window.removeEventListener(type, listener)
    window.addEventListener(type, listener)
  }
  window.addEventListener(type, moveToEnd, true)
}

/** The nearest element with a drag setting decides, so buttons in a title bar can opt out. */
function isTitleBar(element: Element | null): boolean {
  for (let current = element; current; current = current.parentElement) {
    const region = getComputedStyle(current).getPropertyValue('-webkit-app-region')
    if (region === 'drag' || region === 'no-drag') return region === 'drag'
  }
  return false
}
