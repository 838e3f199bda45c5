/*
 * Registers system-wide hotkeys through the display connection. An accelerator is parsed into a
 * normalised name, a modifier mask and a keysym; the keys are grabbed, and the callback is stored
 * under the name that later `hotkey` events carry. Suspending releases the grabs but keeps the
 * entries, so that resuming can grab the same keys again.
 */
import { refuseUnknown } from '../missing'
import { runtime } from '../runtime'

/**
 * Each value is one bit of the X11 modifier mask, so several can be combined with OR. Synonyms
 * such as `ctrl` and `control` share a bit and so give the same hotkey name.
 */
const MODIFIERS: Record<string, number> = {
  shift: 1,
  control: 4,
  ctrl: 4,
  commandorcontrol: 4,
  cmdorctrl: 4,
  alt: 8,
  option: 8,
  command: 64,
  cmd: 64,
  super: 64,
  meta: 64,
  altgr: 128,
}

/** X11 keysyms of named keys. Other keys use their character code. */
const KEYSYMS: Record<string, number> = {
  space: 0x20,
  plus: 0x2b,
  backspace: 0xff08,
  tab: 0xff09,
  enter: 0xff0d,
  return: 0xff0d,
  esc: 0xff1b,
  escape: 0xff1b,
  home: 0xff50,
  left: 0xff51,
  up: 0xff52,
  right: 0xff53,
  down: 0xff54,
  pageup: 0xff55,
  pagedown: 0xff56,
  end: 0xff57,
  insert: 0xff63,
  delete: 0xffff,
  ...Object.fromEntries(Array.from({ length: 24 }, (_, index) => [`f${index + 1}`, 0xffbe + index])),
}

const hotkeys = new Map<string, ReturnType<typeof parse> & { callback: () => void }>()
let isListening = false
let isSuspended = false

/** Electron's `globalShortcut`. */
export const globalShortcut = refuseUnknown(
  {
    register(accelerator: string, callback: () => void): boolean {
      const keys = parse(accelerator)
      if (isSuspended || hotkeys.has(keys.name)) return false
      // One listener serves every hotkey: it looks the callback up at the moment of the press, so
      // unregistering needs no listener to be removed.
      if (!isListening) runtime().display.on('hotkey', (pressed) => hotkeys.get(pressed)?.callback())
      isListening = true
      const isGranted = grab(keys)
      if (isGranted) hotkeys.set(keys.name, { ...keys, callback })
      return isGranted
    },
    isRegistered: (accelerator: string) => hotkeys.has(parse(accelerator).name),
    unregister: (accelerator: string) => unregister(parse(accelerator).name),
    unregisterAll: () => [...hotkeys.keys()].forEach(unregister),
    setSuspended(suspended: boolean): void {
      isSuspended = suspended
      for (const keys of hotkeys.values()) {
        if (suspended) release(keys.name)
        else grab(keys)
      }
    },
  } satisfies Partial<Electron.GlobalShortcut>,
  'electron.globalShortcut',
)

const grab = ({ name, modifiers, keysym }: ReturnType<typeof parse>) =>
  runtime().display.askSync('grabHotkey', name, modifiers, keysym)
const release = (name: string) => runtime().display.askSync('releaseHotkey', name)

function unregister(name: string): void {
  if (hotkeys.delete(name)) release(name)
}

/** Normalises an accelerator, so that the same keys always get the same name. */
function parse(accelerator: string) {
  let modifiers = 0
  let keysym: number | undefined
  // A plus sign is a separator here, so the key itself must be written `Plus`; `Ctrl++` leaves
  // only empty keys and throws.
  for (const part of accelerator.split('+')) {
    const key = part.trim().toLowerCase()
    const modifier = MODIFIERS[key]
    if (modifier) modifiers |= modifier
    else keysym = KEYSYMS[key] ?? (key.length === 1 ? key.charCodeAt(0) : undefined)
  }
  if (keysym === undefined)
    throw new TypeError(`Error processing argument at index 0, conversion failure from ${accelerator}`)
  // `Ctrl+Shift+A` and `shift+control+a` both become `5+97`: 4 | 1 for the modifiers and 97 for
  // `a`.
  return { name: `${modifiers}+${keysym}`, modifiers, keysym }
}
