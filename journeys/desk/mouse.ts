import { execFile } from 'node:child_process'
import { setTimeout as wait } from 'node:timers/promises'
import { promisify } from 'node:util'

const run = promisify(execFile)

export interface Place {
  x: number
  y: number
}

export type MouseButton = 'left' | 'right'

/** Moves the pointer there, as a hand does, and clicks. */
export async function click(environment: NodeJS.ProcessEnv, { x, y }: Place, button: MouseButton = 'left') {
  await run('xdotool', ['mousemove', `${Math.round(x)}`, `${Math.round(y)}`], { env: environment })
  // Clicks fall through the floating button's window until its page has noticed the pointer.
  await wait(400)
  await run('xdotool', ['click', button === 'left' ? '1' : '3'], { env: environment })
}

/** Holds the place until it can be moved, and takes it along. */
export async function drag(environment: NodeJS.ProcessEnv, from: Place, to: Place) {
  const point = (...args: (string | number)[]) => run('xdotool', args.map(String), { env: environment })
  await point('mousemove', Math.round(from.x), Math.round(from.y))
  await wait(400)
  await point('mousedown', 1)
  await wait(700)
  for (const share of [0.1, 0.5, 1]) {
    await point('mousemove', Math.round(from.x + share * (to.x - from.x)), Math.round(from.y + share * (to.y - from.y)))
    await wait(100)
  }
  await point('mouseup', 1)
}
