/**
 * Listens to keys and mouse buttons system-wide, for gestures that cannot be registered as hotkeys. The caller supplies
 * the actions.
 */
import { BrowserWindow } from 'electron'
import { errorMessage } from '../shared/errors'
import type { MiddleClickMode } from '../shared/mainSettings'
import { sendToWindow } from './messaging/channels'
import { createKeyGestures, type GestureActions, gestureKeys } from './triggers/keyGestures'
import type { KeyHook } from './triggers/keyHook'
import { isAccessibilityTrusted } from './utils/accessibilityTrust'
import { isInputMuted } from './utils/inputInjectionMute'
import { createMiddleClickSuppressor, shouldSuppressMiddleClick } from './utils/middleClickSuppression'
import { createMiddleClickTrigger, MIDDLE_MOUSE_BUTTON } from './utils/middleClickTrigger'
import { startModifierTracking, stopModifierTracking } from './utils/physicalModifierState'
import { loadSecureInputCheck } from './utils/secureInput'

export interface ListenerOptions extends GestureActions {
  /** A single or double middle click, depending on `middleClickMode`. */
  onMiddleClick?: () => void
  middleClickMode: MiddleClickMode
}

/** Right after it starts, the hook may report stale events. */
const LISTENER_WARMUP_MS = 1000

/** Present while the listener runs. */
let listener: { stop(): void; pressSuppressed(): void } | undefined
let readyAt = 0

const isWarmingUp = () => performance.now() < readyAt

const middleClickTrigger = createMiddleClickTrigger({
  isMuted: isInputMuted,
  isWarmingUp,
  releaseReportedAsPress: process.platform === 'darwin',
})
const middleClickSuppressor = createMiddleClickSuppressor(() => listener?.pressSuppressed())

/** Returns whether the listener is running. A running listener keeps its callbacks: stop it first to change them. */
export function startDoubleTapListener(hook: KeyHook, options: ListenerOptions): boolean {
  if (listener) return true
  const isStarted = startListener(hook, options)
  const { onMiddleClick, middleClickMode: mode } = options
  if (isStarted && shouldSuppressMiddleClick({ platform: process.platform, enabled: Boolean(onMiddleClick), mode })) {
    middleClickSuppressor.start()
  } else {
    // Without a listener, a swallowed wheel click would do nothing at all.
    middleClickSuppressor.stop()
  }
  return isStarted
}

/** Pass `keepSuppression` when a restart follows: the suppression helper is slow to start. */
export function stopDoubleTapListener({ keepSuppression = false } = {}): void {
  if (!keepSuppression) middleClickSuppressor.stop()
  if (!listener) return
  try {
    listener.stop()
    listener = undefined
    console.log('Double tap listener stopped')
    report('listener-stopped')
  } catch (error) {
    console.error('The global key hook failed to stop.', error)
    report('listener-stop-error', { message: errorMessage(error) })
  }
}

function startListener(hook: KeyHook, options: ListenerOptions): boolean {
  if (!isAccessibilityTrusted()) {
    console.log('Double tap listener waiting for macOS Accessibility permission.')
    return false
  }
  const { platform } = process
  const keys = gestureKeys(platform, options)
  const middleClickMode = options.onMiddleClick ? options.middleClickMode : 'off'
  if (!keys.dictation.length && !keys.context.length && middleClickMode === 'off') {
    console.warn(`Double tap listener not supported on platform: ${platform}`)
    return false
  }
  const [targetCodes, contextCodes] = [keys.dictation, keys.context]
  const list = (codes: number[]) => codes.join(', ') || 'none'
  console.log(
    `Starting double tap listener for ${platform} (dictation codes: ${list(targetCodes)}; context codes: ${list(contextCodes)}; middle click: ${middleClickMode})`,
  )
  const middleClickEnabled = middleClickMode !== 'off'
  report('listener-started', { platform, targetCodes, contextCodes, middleClickEnabled, middleClickMode })

  readyAt = performance.now() + LISTENER_WARMUP_MS
  const isSecureInput = loadSecureInputCheck()
  const isMuted = () => isInputMuted() || isSecureInput()
  const gestures = createKeyGestures(keys, options, { isMuted, isWarmingUp, report })
  const pressSuppressed = listenToMouse(hook, options, gestures.forgetTaps)
  hook.on('keydown', ({ keycode }) => gestures.keyDown(keycode))
  hook.on('keyup', ({ keycode }) => gestures.keyUp(keycode))
  try {
    startModifierTracking()
    hook.start()
  } catch (error) {
    hook.removeAllListeners()
    stopModifierTracking()
    console.error('The global key hook failed to start.', error)
    return false
  }
  const stop = () => {
    // See `KeyHook`.
    if (process.platform !== 'darwin') hook.stop()
    hook.removeAllListeners()
    gestures.stop()
    stopModifierTracking()
  }
  listener = { stop, pressSuppressed }
  return true
}

/** Returns the handler for middle presses that the suppression helper swallowed before the hook could see them. */
function listenToMouse(hook: KeyHook, options: ListenerOptions, forgetTaps: () => void): () => void {
  const { onMiddleClick, middleClickMode } = options
  hook.on('wheel', forgetTaps)
  if (!onMiddleClick) {
    hook.on('mousedown', forgetTaps)
    return forgetTaps
  }
  middleClickTrigger.setMode(middleClickMode)
  const press = (event: { button: unknown }) => {
    forgetTaps()
    if (!middleClickTrigger.accept(event)) return
    console.log('Middle click detected')
    report('middle-click')
    onMiddleClick()
  }
  hook.on('mousedown', (event) => {
    if (event.button === MIDDLE_MOUSE_BUTTON) middleClickSuppressor.notePassivePress()
    press(event)
  })
  hook.on('mouseup', middleClickTrigger.noteRelease)
  return () => press({ button: MIDDLE_MOUSE_BUTTON })
}

/** Sends gesture diagnostics to all windows. */
function report(message: string, payload: Record<string, unknown> = {}): void {
  for (const window of BrowserWindow.getAllWindows()) sendToWindow(window, 'double-tap-debug', { message, payload })
}
