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
