/*
 * Builds a menu from plain elements on top of the page and keeps it there until an item is
 * clicked, or a key or a mouse press elsewhere closes it. An item knows its place in the given
 * list and hands that back through the callback.
 */
import type { MenuEntry } from './messages'

const MENU_STYLE = `position: fixed; z-index: 2147483647; min-width: 140px; padding: 4px 0; border: 1px solid #bbb; border-radius: 6px;
  background: #fff; color: #222; font: 13px sans-serif; box-shadow: 0 4px 16px #0004; cursor: default`
const SEPARATOR_STYLE = 'height: 1px; margin: 4px 0; background: #ddd'

/** Draws an application menu inside the page at the pointer, and reports the chosen item. */
export function showPopupMenu(
  entries: MenuEntry[],
  at: { x: number; y: number },
  choose: (index: number) => void,
): void {
  const menu = styled('div', MENU_STYLE)
  menu.setAttribute('role', 'menu')
  // Serves as listener and as clean-up, so both window listeners go whichever way the menu closes.
  const close = () => {
    menu.remove()
    window.removeEventListener('mousedown', close)
    window.removeEventListener('keydown', close, true)
  }
  // Separators count too: after Cut and a separator, Paste reports 2.
  for (const [index, { label, type, enabled, checked }] of entries.entries()) {
    if (type === 'separator') {
      menu.append(styled('div', SEPARATOR_STYLE))
      continue
    }
    const item = styled('div', `padding: 4px 24px; opacity: ${enabled ? 1 : 0.4}`)
    item.setAttribute('role', 'menuitem')
    item.textContent = checked ? `✓ ${label}` : label
    item.onmouseenter = () => item.style.setProperty('background', '#e8eefc')
    item.onmouseleave = () => item.style.removeProperty('background')
    item.onclick = () => {
      close()
      if (enabled) choose(index)
    }
    menu.append(item)
  }
  // The target field keeps its focus and selection.
  menu.onmousedown = (event) => {
    event.preventDefault()
    event.stopPropagation()
  }
  document.documentElement.append(menu)
  // An element has no size until it is attached. With a menu 200 wide at x = 450 in a window 500
  // wide, left becomes 300; one wider than the window starts at 0.
  const { width, height } = menu.getBoundingClientRect()
  menu.style.left = `${Math.max(0, Math.min(at.x, innerWidth - width))}px`
  menu.style.top = `${Math.max(0, Math.min(at.y, innerHeight - height))}px`
  window.addEventListener('mousedown', close)
  window.addEventListener('keydown', close, true)
}

/** Uses the CSSOM, because the page's security policy may block style attributes. */
function styled(tag: string, style: string): HTMLElement {
  const element = document.createElement(tag)
  element.style.cssText = style
  return element
}
