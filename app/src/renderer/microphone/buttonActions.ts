/** Click handlers of the floating button. */
import { findButtonOnScreen } from './buttonOnScreen'
import type { LongPressDrag } from './longPressDrag'
import type { MicrophoneStore } from './microphoneState'

/**
 * The menu is centred and offset with these numbers alone, so they have to agree with the size at
 * which it is shown.
 */
const LANGUAGE_MENU = { width: 252, height: 248, gap: 10 }

type Refusal = 'toggle-in-progress' | 'drag-active' | 'recent-drag'

interface Surroundings {
  getButton: () => HTMLElement | null
  drag: LongPressDrag
  /** Hides the hint or notice beside the button. */
  quiet: () => void
}

export type ButtonActions = ReturnType<typeof createButtonActions>

/**
 * Meant to be called once per page: besides returning the handlers, it registers one with the
 * desktop API.
 */
export function createButtonActions(store: MicrophoneStore, { getButton, drag, quiet }: Surroundings) {
  let isToggling = false

  // The order decides which reason is logged: a click during both a pending toggle and a drag
  // counts as `toggle-in-progress`.
  function findRefusal(): Refusal | undefined {
    if (isToggling) return 'toggle-in-progress'
    if (store.get().isDragging) return 'drag-active'
    return drag.isClickBlocked() ? 'recent-drag' : undefined
  }

  /** Starts a dictation or stops the running recording. The main process refuses if the user is not signed in. */
  async function toggle(): Promise<void> {
    const refusal = findRefusal()
    if (refusal) {
      console.log('A click on the floating button was ignored:', refusal)
      void trackRefusedClick(refusal)
      return
    }
    // Set before the first await, so that a quick second click is refused instead of undoing the
    // first. The `finally` block clears it after a failure too; otherwise the button would ignore
    // clicks from then on.
    isToggling = true
    try {
      await window.desktopAPI.toggleIsRecording({ triggerSource: 'floating_button' })
    } catch (error) {
      console.error('The recording could not be started or stopped:', error)
    } finally {
      isToggling = false
    }
  }

  // Makes no refusal check, so a recording can be cancelled even while a toggle is pending.
  const cancel = () => window.desktopAPI.cancelRecording({ source: 'microphone-ui' })

  async function openLanguageMenu(): Promise<void> {
    quiet()
    const element = getButton()
    if (drag.isClickBlocked() || !element) return
    try {
      const place = await findButtonOnScreen(element)
      if (!place) return
      const { button, prefersBelow } = place
      // For a button at x 900, y 100, 80 wide and 36 high, x is 900 + (80 - 252) / 2 = 814 and y
      // below it is 100 + 36 + 10 = 146. Above a button at y 1000, y is 1000 - 10 - 248 = 742.
      const { width, height, gap } = LANGUAGE_MENU
      const position = {
        x: Math.round(button.x + (button.width - width) / 2),
        y: Math.round(prefersBelow ? button.y + button.height + gap : button.y - gap - height),
      }
      window.desktopAPI.showPromptSubmenu({ kind: 'languages', standalone: true, position })
    } catch (error) {
      console.error('The language menu could not be opened:', error)
    }
  }
  // Requests from the main process take the same path as a click on the chip, including the drag
  // check.
  window.desktopAPI.onOpenLanguageMenu(() => void openLanguageMenu())

  function openAskRecents(): void {
    quiet()
    if (!drag.isClickBlocked()) window.desktopAPI.contextSession.openRecents()
  }

  return { toggle, cancel, openLanguageMenu, openAskRecents }
}

/** Analytics is loaded lazily: refused clicks are rare, and the button should appear quickly. */
async function trackRefusedClick(reason: Refusal): Promise<void> {
  const { logAnalyticsEvent } = await import('../../services/analytics')
  // Both events carry the same `trigger_id`, so an attempt can be matched with its refusal.
  const trigger = { source: 'microphone_ui', trigger_id: crypto.randomUUID(), trigger_source: 'floating_button' }
  await logAnalyticsEvent('recording_trigger_attempted', trigger)
  await logAnalyticsEvent('recording_start_blocked', { ...trigger, reason })
}
