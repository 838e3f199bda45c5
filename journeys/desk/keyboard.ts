import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { until } from './until'

const run = promisify(execFile)

/** Presses and releases keys, written as "ctrl+space". */
export const press = (environment: NodeJS.ProcessEnv, ...keys: string[]) =>
  run('xdotool', ['key', ...keys], { env: environment })

/** At the speed of a real key press. */
export const tapTwice = (environment: NodeJS.ProcessEnv, key: string) =>
  run('xdotool', ['key', '--delay', '150', key, key], { env: environment })

/** The title of the focused window. */
export const focusedWindow = (environment: NodeJS.ProcessEnv) =>
  run('xdotool', ['getactivewindow', 'getwindowname'], { env: environment }).then(
    ({ stdout }) => stdout.trim(),
    () => undefined, // No window has the focus.
  )

/** Focuses the window with this title. */
export async function switchToWindow(environment: NodeJS.ProcessEnv, title: string) {
  await run('xdotool', ['search', '--onlyvisible', '--name', `^${title}$`, 'windowactivate'], { env: environment })
  await until(`${title} to get the focus`, async () => (await focusedWindow(environment)) === title)
}
