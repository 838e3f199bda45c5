let lastRightClick = { x: 0, y: 0 }

type Tell = (question: string, ...values: unknown[]) => void

/** Keys with Control that Chromium answers with windows, dialogs and side panels of its own. */
const BROWSER_KEYS = new Set(['d', 'f', 'g', 'h', 'j', 'n', 'o', 'p', 's', 't', 'u'])

/**
 * A page in Electron has no browser around it: no shortcuts and no context menu but the application's, and closing is the
 * application's decision. What the page handles itself stays its own.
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

  // The page's own title bar moves the window.
  listenLast('mousedown', (event) => {
    if (event.defaultPrevented || event.button !== 0 || !isTitleBar(event.target as Element)) return
    event.preventDefault()
    tell('drag window')
  })
}

/** Where a menu belongs that the application shows without naming a place. */
export function menuPlace(): { x: number; y: number } {
  return lastRightClick
}

/** After every listener of the page, whenever that was added. */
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

/** The nearest element that says anything about dragging decides, as buttons in a title bar do. */
function isTitleBar(element: Element | null): boolean {
  for (let current = element; current; current = current.parentElement) {
    const region = getComputedStyle(current).getPropertyValue('-webkit-app-region')
    if (region === 'drag' || region === 'no-drag') return region === 'drag'
  }
  return false
}
