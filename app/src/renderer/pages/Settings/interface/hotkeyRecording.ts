/** Turns key presses into an accelerator such as "Control+Shift+K". */
const HOTKEY_MODIFIER_ORDER = ['Command', 'CommandOrControl', 'Control', 'Ctrl', 'Super', 'Alt', 'Shift']

export interface Recording {
  /** Those held at the last key press. */
  modifiers: string[]
  key?: string
  problem?: 'altGr' | 'unsupported' | 'twoKeys'
}

export type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'metaKey'>

export function pressKey(recording: Recording | undefined, press: KeyPress, onMac: boolean): Recording {
  const before = recording ?? { modifiers: [] }
  if (press.key === 'AltGraph') return { ...before, problem: 'altGr' }
  const modifiers = [
    press.ctrlKey && 'Control',
    press.altKey && 'Alt',
    press.shiftKey && 'Shift',
    press.metaKey && (onMac ? 'Command' : 'Super'),
  ].filter((modifier) => modifier !== false)
  if (['Control', 'Alt', 'Shift', 'Meta'].includes(press.key)) return { modifiers, key: before.key }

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

function keyName({ key, code }: KeyPress): string | undefined {
  if (code === 'Space') return 'Space'
  const named = NAMED_KEY.exec(key)
  if (named) return named[1] ?? key
  if (/^[a-z\d]$/i.test(key)) return key.toUpperCase()
  // Shift+1 reports "!", Option+K "˚" and a Cyrillic layout its own letters, while a global hotkey names the key itself.
  const isPunctuation = /^[!-~]$/.test(key)
  if (/^Digit\d$/.test(code) || (/^Key[A-Z]$/.test(code) && !isPunctuation)) return code.slice(-1)
  return key.length === 1 ? key.toUpperCase() : undefined
}
