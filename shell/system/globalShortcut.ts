import { refuseUnknown } from '../missing'
import { runtime } from '../runtime'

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

const actions = new Map<string, () => void>()
let isListening = false

/** Electron's `globalShortcut`. */
export const globalShortcut = refuseUnknown(
  {
    register(accelerator: string, callback: () => void): boolean {
      const { name, modifiers, keysym } = parse(accelerator)
      if (actions.has(name)) return false
      if (!isListening) runtime().display.on('hotkey', (pressed) => actions.get(pressed)?.())
      isListening = true
      const isGranted = runtime().display.askSync('grabHotkey', name, modifiers, keysym)
      if (isGranted) actions.set(name, callback)
      return isGranted
    },
    isRegistered: (accelerator: string) => actions.has(parse(accelerator).name),
    unregister: (accelerator: string) => release(parse(accelerator).name),
    unregisterAll: () => [...actions.keys()].forEach(release),
  } satisfies Partial<Electron.GlobalShortcut>,
  'electron.globalShortcut',
)

function release(name: string): void {
  if (actions.delete(name)) runtime().display.askSync('releaseHotkey', name)
}

/** Normalises an accelerator, so that the same keys always get the same name. */
function parse(accelerator: string) {
  let modifiers = 0
  let keysym: number | undefined
  for (const part of accelerator.split('+')) {
    const key = part.trim().toLowerCase()
    const modifier = MODIFIERS[key]
    if (modifier) modifiers |= modifier
    else keysym = KEYSYMS[key] ?? (key.length === 1 ? key.charCodeAt(0) : undefined)
  }
  if (keysym === undefined)
    throw new TypeError(`Error processing argument at index 0, conversion failure from ${accelerator}`)
  return { name: `${modifiers}+${keysym}`, modifiers, keysym }
}
