/**
 * Recognises what no hotkey can express: double taps of a modifier key, holding it, and two modifiers pressed together. It is told of
 * every key that goes down or up anywhere, and knows nothing of recordings.
 */
import { recordKeyDown, recordKeyUp } from '../utils/physicalModifierState'

/** What each gesture does; one without an action is not listened for. */
export interface GestureActions {
  /** Alt, on macOS Option, tapped twice. */
  onDoubleTap?: () => void
  /** The first of these taps, when it was short: there may be no second one. */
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
  /** Whether the listener has only just started: what it reports then may be old. */
  isWarmingUp: () => boolean
  /** For the windows that show how gestures are recognised. */
  report: (message: string, payload?: Record<string, unknown>) => void
}

const RIGHT_ALT = 3640
const ALT_KEYS = [56, RIGHT_ALT]
const CONTROL_KEYS = [29, 3613]

const DOUBLE_TAP_INTERVAL = 1000
const CONTEXT_DOUBLE_TAP_INTERVAL = 400
/** Nobody taps that fast: such a release was reported twice. */
const TAP_MIN_GAP_MS = 60
const HOLD_CANCEL_DURATION = 2000
const PREWARM_MAX_TAP_HOLD_MS = 300
/** AltGr arrives as a Left Control that nobody pressed and, right after it, Right Alt. */
const ALTGR_PAIR_WINDOW_MS = 60

const NEVER = Number.NEGATIVE_INFINITY

/** The keys that gestures are made of. */
export function gestureKeys(platform: NodeJS.Platform, { onContextDoubleTap }: GestureActions) {
  return {
    dictation: platform === 'win32' || platform === 'darwin' ? ALT_KEYS : [],
    context: platform === 'win32' && onContextDoubleTap ? CONTROL_KEYS : [],
    /** With a dictation key they make the chord. */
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

  /** Whatever the user does between two taps parts them. */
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
    const now = Date.now()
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
      // A held key repeats its press.
      if (!pressedAt.has(key)) pressedAt.set(key, now)
      if (!isMuted() && !holds.has(key)) startHold(key)
    } else if (!isContextKey) {
      forgetTaps()
      clearHolds()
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
    const now = Date.now()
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

  /** Whether the key belongs to a chord that was acted on: its release is no tap. */
  function endsChord(key: number): boolean {
    if (!isChordActive) return false
    isChordActive = isAnyPressed(keys.chord) && isAnyPressed(keys.dictation)
    return keys.chord.includes(key) || keys.dictation.includes(key)
  }

  /** Whether the key is the Control half of AltGr. The Alt half stays a key to dictate with. */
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
