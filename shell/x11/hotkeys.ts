import { setTimeout as wait } from 'node:timers/promises'
import type { XEvent } from 'x11'
import { ask, type Connection } from './connection'

const ASYNCHRONOUS = 1
const FIRST_KEYCODE = 8
const KEYCODES = 248
const MODIFIERS = 1 | 4 | 8 | 64 | 128
const CAPS_LOCK = 2
const NUM_LOCK = 16

interface Hotkey {
  keycode: number
  modifiers: number
}

/** Global hotkeys, which reach the application whichever window has the focus. */
export class Hotkeys {
  private readonly grabbed = new Map<string, Hotkey>()
  private readonly held = new Set<number>()

  constructor(
    private readonly x: Connection,
    private readonly onPressed: (name: string) => void,
  ) {
    x.client.on('event', (event) => {
      if (event.name === 'KeyPress') void this.onKeyPress(event)
    })
  }

  /** Returns false if the keyboard has no such key or another program has grabbed the hotkey. */
  async grab(name: string, modifiers: number, keysym: number): Promise<boolean> {
    const keys = await ask<number[][]>((reply) => this.x.client.GetKeyboardMapping(FIRST_KEYCODE, KEYCODES, reply))
    const keycode = FIRST_KEYCODE + keys.findIndex(([symbol]) => symbol === keysym)
    if (keycode < FIRST_KEYCODE) return false
    const hotkey = { keycode, modifiers }
    const { client, root } = this.x
    const grabs = withLocks(modifiers).map((state) =>
      ask((reply) => client.GrabKey(root, 0, state, keycode, ASYNCHRONOUS, ASYNCHRONOUS, reply)),
    )
    const isGranted = (await Promise.allSettled(grabs)).every(({ status }) => status === 'fulfilled')
    if (isGranted) this.grabbed.set(name, hotkey)
    else this.ungrab(hotkey)
    return isGranted
  }

  async release(name: string): Promise<void> {
    const hotkey = this.grabbed.get(name)
    this.grabbed.delete(name)
    if (hotkey) this.ungrab(hotkey)
    await this.x.client.sync()
  }

  private ungrab({ keycode, modifiers }: Hotkey): void {
    for (const state of withLocks(modifiers)) this.x.client.UngrabKey(this.x.root, keycode, state)
  }

  private async onKeyPress({ keycode, buttons }: XEvent): Promise<void> {
    const modifiers = buttons & MODIFIERS
    const pressed = [...this.grabbed].find(([, hotkey]) => hotkey.keycode === keycode && hotkey.modifiers === modifiers)
    if (!pressed) return
    // Otherwise X11 sends all keys here until this one is released, including those the application sends to the
    // focused window.
    this.x.client.UngrabKeyboard(0)
    // A held key repeats.
    if (this.held.has(keycode)) return
    this.held.add(keycode)
    this.onPressed(pressed[0])
    while (await this.isDown(keycode)) await wait(20)
    this.held.delete(keycode)
  }

  private async isDown(keycode: number): Promise<boolean> {
    const keys = await ask<Buffer>((reply) => this.x.client.QueryKeymap(reply))
    return ((keys[keycode >> 3] ?? 0) & (1 << (keycode & 7))) !== 0
  }
}

/** X11 treats a hotkey with Caps Lock or Num Lock on as a different combination. */
const withLocks = (modifiers: number) =>
  [0, CAPS_LOCK, NUM_LOCK, CAPS_LOCK | NUM_LOCK].map((locks) => modifiers | locks)
