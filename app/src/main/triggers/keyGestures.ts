/**
 * Recognises gestures that cannot be hotkeys: double-tapping a modifier, holding it, and pressing two modifiers
 * together. It receives every key event on the system and knows nothing about recordings.
 */
import { recordKeyDown, recordKeyUp } from '../utils/physicalModifierState'

/** The action for each gesture. A gesture without an action is ignored. */
export interface GestureActions {
  /** Alt (Option on macOS) tapped twice. */
  onDoubleTap?: () => void
  /** A short first tap, which may or may not be followed by a second one. */
  onFirstTap?: () => void
  /** Alt or Option held for two seconds. */
  onHoldCancel?: () => void
  /** macOS: Control and Option pressed together. */
  onPromptChord?: () => void
  /** Windows: the same Ctrl key tapped twice. */
  onContextDoubleTap?: () => void
}

interface Surroundings {
  /** Whether the application itself is sending keys. */
  isMuted: () => boolean
  /** Whether the listener has just started, when its events may be stale. */
  isWarmingUp: () => boolean
  /** Sends gesture diagnostics to the windows. */
  report: (message: string, payload?: Record<string, unknown>) => void
}

const RIGHT_ALT = 3640
const ALT_KEYS = [56, RIGHT_ALT]
const CONTROL_KEYS = [29, 3613]

const DOUBLE_TAP_INTERVAL = 1000
const CONTEXT_DOUBLE_TAP_INTERVAL = 400
/** Faster than a human tap: such a release is a duplicate event. */
const TAP_MIN_GAP_MS = 60
const HOLD_CANCEL_DURATION = 2000
const PREWARM_MAX_TAP_HOLD_MS = 300
/** AltGr arrives as a synthetic Left Control, immediately followed by Right Alt. */
const ALTGR_PAIR_WINDOW_MS = 60

const NEVER = Number.NEGATIVE_INFINITY

/** The keys that gestures use on this platform. */
export function gestureKeys(platform: NodeJS.Platform, { onContextDoubleTap }: GestureActions) {
  return {
    dictation: platform === 'win32' || platform === 'darwin' ? ALT_KEYS : [],
    context: platform === 'win32' && onContextDoubleTap ? CONTROL_KEYS : [],
    /** One of these plus a dictation key forms the chord. */
    chord: platform === 'darwin' ? CONTROL_KEYS : [],
  }
}

export function createKeyGestures(
  keys: ReturnType<typeof gestureKeys>,
  actions: GestureActions,
  { isMuted, isWarmingUp, report }: Surroundings,
) {
  const pressed = new Set<number>()
  const pressedAt = new Map<number, number>()
  const holds = new Map<number, { timer: NodeJS.Timeout; hasFired: boolean }>()
  let dictationTapAt = NEVER
  let contextTap = { at: NEVER, key: 0 }
  let contextKeyDownAt = NEVER
  let isChordActive = false
  let isAltGrActive = false

  const isAnyPressed = (group: number[]) => group.some((key) => pressed.has(key))

  /** Any other input between two taps cancels the double tap. */
  function forgetTaps(): void {
    pressedAt.clear()
    dictationTapAt = NEVER
    contextTap = { at: NEVER, key: 0 }
  }

  function clearHolds(): void {
    for (const { timer } of holds.values()) clearTimeout(timer)
    holds.clear()
  }

  function keyDown(key: number): void {
    const now = Math.round(performance.now())
    pressed.add(key)
    recordKeyDown(key, now)
    const isContextKey = keys.context.includes(key)
    if (isContextKey) contextKeyDownAt = now
    if (key === RIGHT_ALT && now - contextKeyDownAt <= ALTGR_PAIR_WINDOW_MS) {
      isAltGrActive = true
      contextTap.at = NEVER
      report('altgr-detected')
    }

    if (isAnyPressed(keys.chord) && isAnyPressed(keys.dictation)) {
      holdChord()
    } else if (keys.dictation.includes(key)) {
      console.log(`Double tap listener: detected keycode ${key}`)
      report('key-detected', { keycode: key })
      // A held key auto-repeats; keep the time of its first press.
      if (!pressedAt.has(key)) pressedAt.set(key, now)
      if (!isMuted() && !holds.has(key)) startHold(key)
    } else if (!isContextKey) {
      forgetTaps()
      // Cancelling taps Control while the user holds Alt, and this hold must not count as a tap in the end.
      if (!CONTROL_KEYS.includes(key)) clearHolds()
    }
  }

  function holdChord(): void {
    clearHolds()
    forgetTaps()
    if (isChordActive || isMuted() || isWarmingUp()) return
    isChordActive = true
    console.log('Prompt chord detected')
    report('prompt-chord')
    actions.onPromptChord?.()
  }

  function startHold(key: number): void {
    const hold = { hasFired: false, timer: setTimeout(fire, HOLD_CANCEL_DURATION) }
    holds.set(key, hold)
    function fire() {
      hold.hasFired = true
      dictationTapAt = NEVER
      console.log('Hold cancel detected')
      report('hold-cancel', { keycode: key })
      actions.onHoldCancel?.()
    }
  }

  function keyUp(key: number): void {
    const now = Math.round(performance.now())
    pressed.delete(key)
    recordKeyUp(key, now)
    if (endsChord(key) || endsAltGr(key)) return
    const isContextKey = keys.context.includes(key)
    if (!isContextKey && !keys.dictation.includes(key)) {
      forgetTaps()
      return
    }
    const heldMs = now - (pressedAt.get(key) ?? NEVER)
    pressedAt.delete(key)
    const hold = holds.get(key)
    clearTimeout(hold?.timer)
    holds.delete(key)
    if (hold?.hasFired || isMuted()) return
    if (isWarmingUp()) forgetTaps()
    else if (isContextKey) tapContextKey(key, now)
    else tapDictationKey(key, now, heldMs)
  }

  /** Whether the key belongs to a chord that has fired. Its release does not count as a tap. */
  function endsChord(key: number): boolean {
    if (!isChordActive) return false
    isChordActive = isAnyPressed(keys.chord) && isAnyPressed(keys.dictation)
    return keys.chord.includes(key) || keys.dictation.includes(key)
  }

  /** Whether the key is the Control half of AltGr. The Alt half still counts as a dictation key. */
  function endsAltGr(key: number): boolean {
    if (!isAltGrActive) return false
    isAltGrActive = pressed.has(RIGHT_ALT) || isAnyPressed(keys.context)
    if (!keys.context.includes(key)) return false
    contextTap = { at: NEVER, key: 0 }
    return true
  }

  function tapContextKey(key: number, now: number): void {
    const gap = now - contextTap.at
    if (gap < TAP_MIN_GAP_MS) {
      console.log(`Context tap ignored: implausible ${gap}ms gap (keycode ${key})`)
      report('context-tap-too-fast', { keycode: key, gap })
    } else if (gap < CONTEXT_DOUBLE_TAP_INTERVAL && key === contextTap.key) {
      console.log(`Context action double tap detected! (keycode ${key}, gap ${gap}ms)`)
      report('context-double-tap', { keycode: key, gap })
      contextTap = { at: NEVER, key: 0 }
      actions.onContextDoubleTap?.()
    } else {
      contextTap = { at: now, key }
    }
  }

  function tapDictationKey(key: number, now: number, heldMs: number): void {
    const gap = now - dictationTapAt
    if (gap < TAP_MIN_GAP_MS) {
      console.log(`Dictation tap ignored: implausible ${gap}ms gap (keycode ${key})`)
      report('dictation-tap-too-fast', { keycode: key, gap })
    } else if (gap < DOUBLE_TAP_INTERVAL) {
      console.log('Double tap detected!')
      report('double-tap')
      dictationTapAt = NEVER
      actions.onDoubleTap?.()
    } else {
      dictationTapAt = now
      if (!actions.onFirstTap || heldMs > PREWARM_MAX_TAP_HOLD_MS) return
      report('first-tap', { keycode: key, tapHeldMs: heldMs })
      actions.onFirstTap()
    }
  }

  return { keyDown, keyUp, forgetTaps, stop: clearHolds }
}
