import { execFile } from 'node:child_process'
import { setTimeout as wait } from 'node:timers/promises'
import { promisify } from 'node:util'

const run = promisify(execFile)

export interface Place {
  x: number
  y: number
}

const BUTTONS = { left: 1, middle: 2, right: 3 }
export type MouseButton = keyof typeof BUTTONS

/** Moves the pointer like a real mouse. */
export async function pointAt(environment: NodeJS.ProcessEnv, place: Place) {
  await move(environment, place)
  // Clicks fall through the floating button's window until its page has noticed the pointer.
  await wait(400)
}

export async function click(environment: NodeJS.ProcessEnv, place: Place, button: MouseButton = 'left') {
  await pointAt(environment, place)
  await mouse(environment, 'click', BUTTONS[button])
}

/** Presses and holds the left button. */
export const hold = (environment: NodeJS.ProcessEnv) => mouse(environment, 'mousedown', 1)

export const letGo = (environment: NodeJS.ProcessEnv) => mouse(environment, 'mouseup', 1)

/** The last pixel is a real mouse movement, because X11 sends no event when a program repositions the pointer. */
const move = (environment: NodeJS.ProcessEnv, { x, y }: Place) =>
  mouse(environment, 'mousemove', Math.round(x) - 1, Math.round(y), 'mousemove_relative', 1, 0)

const mouse = (environment: NodeJS.ProcessEnv, ...actions: (string | number)[]) =>
  run('xdotool', actions.map(String), { env: environment })
