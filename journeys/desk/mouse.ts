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

/** Moves the pointer there, as a hand does. */
export async function pointAt(environment: NodeJS.ProcessEnv, place: Place) {
  await mouse(environment, 'mousemove', place.x, place.y)
  // Clicks fall through the floating button's window until its page has noticed the pointer.
  await wait(400)
}

export async function click(environment: NodeJS.ProcessEnv, place: Place, button: MouseButton = 'left') {
  await pointAt(environment, place)
  await mouse(environment, 'click', BUTTONS[button])
}

/** Holds what is there until it can be moved, and takes it along. */
export async function drag(environment: NodeJS.ProcessEnv, from: Place, to: Place) {
  await pointAt(environment, from)
  await mouse(environment, 'mousedown', 1)
  await wait(700)
  for (const share of [0.1, 0.5, 1]) {
    await mouse(environment, 'mousemove', from.x + share * (to.x - from.x), from.y + share * (to.y - from.y))
    await wait(100)
  }
  await mouse(environment, 'mouseup', 1)
}

const mouse = (environment: NodeJS.ProcessEnv, action: string, ...numbers: number[]) =>
  run('xdotool', [action, ...numbers.map((number) => `${Math.round(number)}`)], { env: environment })
