/*
 * Connects the pages with the prompt menu window and its submenu. Requests from pages are rounded
 * to whole pixels and dropped if they contain unusable numbers, then handed to windowManager or
 * applied to the menu window. Changes of the menu's size are passed on to the microphone window.
 * Apart from messages, the start of a recording also acts here, by giving the focus back from the
 * prompt windows.
 */
import type { Rectangle } from '../../shared/screen'
import { addRecordingStateListener } from '../appState'
import { answer, listen, sendToWindows } from '../messaging/channels'
import {
  ensurePromptDropdownWindow,
  getPromptSubmenuState,
  getWindow,
  hidePromptSubmenu,
  hidePromptWindows,
  movePromptDropdown,
  placePromptDropdown,
  returnFocusFromPromptWindows,
  setPromptDropdownVisibility,
  showPromptDropdown,
  showPromptSubmenu,
} from '../windowManager'

/**
 * Channels for the prompt menu and its submenu. The floating button's page opens the menu, and the menu's page sizes
 * it.
 */
export function setupPromptWindowHandlers(): void {
  const menuWindow = () => getWindow('promptDropdown')

  addRecordingStateListener(({ isRecording }) => {
    // The listener runs for state changes in general, so it acts only when the new state says that
    // a recording is running.
    if (isRecording) void returnFocusFromPromptWindows()
  })

  listen('show-prompt-dropdown', (_event, wanted) => {
    console.log('show-prompt-dropdown: received position:', wanted)
    const { width, height } = ensurePromptDropdownWindow().getBounds()
    // The menu's present size fills in for a width or height that is missing or zero. With a
    // window 240 wide, a wanted place of x 10.4, y 20.6, width 0 and height 300 becomes 10, 21,
    // 240 and 300.
    const place = wholePixels({ ...wanted, width: wanted.width || width, height: wanted.height || height })
    // The listener does not wait for the window, so a rejection has to be caught here or it would
    // go unhandled.
    if (place) showPromptDropdown(place).catch(reportFailure)
  })
  listen('hide-prompt-dropdown', () => {
    console.log('hide-prompt-dropdown: hiding prompt dropdown window')
    hidePromptWindows()
  })
  listen('show-prompt-submenu', (_event, request) => {
    if (request?.kind) showPromptSubmenu(request).catch(reportFailure)
  })
  listen('hide-prompt-submenu', (_event, options) => hidePromptSubmenu(options?.focusDropdown === true))
  // Only an explicit true moves the focus to the menu. Missing options count as false.
  answer('get-prompt-submenu-state', getPromptSubmenuState)

  answer('get-prompt-dropdown-window-bounds', () => menuWindow()?.getBounds() ?? null)
  listen('set-prompt-dropdown-window-visibility', (_event, isVisible) => {
    console.log('set-prompt-dropdown-window-visibility: received isVisible:', isVisible)
    setPromptDropdownVisibility(isVisible)
  })
  listen('set-prompt-dropdown-window-position', (_event, x, y) => {
    console.log('set-prompt-dropdown-window-position: received x:', x, 'y:', y)
    // Math.round gives NaN for a missing coordinate, which `||` turns into 0. Unlike the size and
    // bounds channels, this one therefore moves the window even then.
    movePromptDropdown({ x: Math.round(x) || 0, y: Math.round(y) || 0 })
  })
  listen('set-prompt-dropdown-window-size', (_event, width, height) => {
    console.log('set-prompt-dropdown-window-size: received width:', width, 'height:', height)
    const size = wholePixels({ width, height })
    if (!size) return
    ensurePromptDropdownWindow().setSize(size.width, size.height)
    // The microphone window receives the numbers as the page sent them, while the menu window was
    // given the rounded ones.
    sendToWindows(['microphone'], 'prompt-dropdown-size-update', { width, height })
  })
  listen('set-prompt-dropdown-window-bounds', (_event, x, y, width, height) => {
    console.log('set-prompt-dropdown-window-bounds: received x:', x, 'y:', y, 'width:', width, 'height:', height)
    const bounds = wholePixels({ x, y, width, height })
    if (!bounds) return
    placePromptDropdown(bounds)
    sendToWindows(['microphone'], 'prompt-dropdown-size-update', { width, height })
  })
  listen('prompt-dropdown-height', (_event, height) => {
    console.log(`IPC: prompt-dropdown-height received: ${height}. Updating latestPromptDropdownHeight.`)
    sendToWindows(['microphone'], 'prompt-dropdown-height-update', height)
  })
  listen('set-prompt-dropdown-window-shape', (_event, shape) => {
    // On other platforms the request is ignored without a message.
    if (process.platform !== 'win32') return
    try {
      menuWindow()?.setShape(shape)
      console.log('promptDropdownWindowHandler: setShape applied:', shape)
    } catch (error) {
      console.error('promptDropdownWindowHandler: Error applying setShape:', error)
    }
  })
}

const reportFailure = (error: unknown) => console.error('A prompt window could not be opened:', error)

/** Window bounds must be integers. Returns undefined if any value is not finite. */
function wholePixels<Place extends Partial<Rectangle>>(place: Place): Place | undefined {
  // Works on whichever sides the object has, so a size without x and y passes. A side that is
  // present but undefined rounds to NaN and rejects the whole place: { width: 99.6, height:
  // undefined } gives undefined, { width: 99.6, height: 20 } gives 100 and 20.
  const rounded = Object.entries(place).map(([side, value]) => [side, Math.round(value)])
  return rounded.every(([, value]) => Number.isFinite(value)) ? Object.fromEntries(rounded) : undefined
}
