/** Turns key presses into an accelerator such as "Control+Shift+K". */
const HOTKEY_MODIFIER_ORDER = ['Command', 'CommandOrControl', 'Control', 'Ctrl', 'Super', 'Alt', 'Shift']

export type RecordingProblem = 'unsupported' | 'twoKeys'

export interface Recording {
  /** Those held at the last key press. */
  modifiers: string[]
  key?: string
  problem?: RecordingProblem
}

export type KeyPress = Pick<
  KeyboardEvent,
  'key' | 'code' | 'keyCode' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey' | 'getModifierState'
>

/** To Windows, AltGr is Ctrl+Alt. Chromium reports either of them as AltGr alone if they type a character. */
const isAltGrHeld = (press: KeyPress) => press.getModifierState('AltGraph')

export function pressKey(recording: Recording | undefined, press: KeyPress, onMac: boolean): Recording {
  const before = recording ?? { modifiers: [] }
  const modifiers = [
    (press.ctrlKey || isAltGrHeld(press)) && 'Control',
    (press.altKey || isAltGrHeld(press)) && 'Alt',
    press.shiftKey && 'Shift',
    press.metaKey && (onMac ? 'Command' : 'Super'),
  ].filter((modifier) => modifier !== false)
  if (['Control', 'Alt', 'AltGraph', 'Shift', 'Meta'].includes(press.key)) return { modifiers, key: before.key }

  const key = keyName(press)
  if (!key) return { ...before, problem: 'unsupported' }
  if (before.key && before.key !== key) return { ...before, problem: 'twoKeys' }
  return { modifiers, key }
}

/** Undefined unless a key and at least one modifier were recorded. */
export function toAccelerator({ modifiers, key, problem }: Recording): string | undefined {
  if (problem || !key || !modifiers.length) return undefined
  return [...HOTKEY_MODIFIER_ORDER.filter((modifier) => modifiers.includes(modifier)), key].join('+')
}

const NAMED_KEY =
  /^(?:Arrow(Up|Down|Left|Right)|Escape|Enter|Backspace|Delete|Insert|Home|End|Page(?:Up|Down)|Tab|(?:Caps|Num|Scroll)Lock|PrintScreen|Pause|F(?:[1-9]|1\d|2[0-4]))$/

function keyName(press: KeyPress): string | undefined {
  const { key, code } = press
  if (code === 'Space') return 'Space'
  // `key` is then a character such as "@", and `code` is the key's place on an American keyboard.
  const withoutAltGr = String.fromCharCode(press.keyCode)
  if (isAltGrHeld(press) && /[A-Z\d]/.test(withoutAltGr)) return withoutAltGr
  const named = NAMED_KEY.exec(key)
  if (named) return named[1] ?? key
  if (/^[a-z\d]$/i.test(key)) return key.toUpperCase()
  // Shift+1 reports "!", Option+K "˚" and a Cyrillic layout its own letters, while a global hotkey names the key itself.
  const isPunctuation = /^[!-~]$/.test(key)
  if (/^Digit\d$/.test(code) || (/^Key[A-Z]$/.test(code) && !isPunctuation)) return code.slice(-1)
  return key.length === 1 ? key.toUpperCase() : undefined
}
