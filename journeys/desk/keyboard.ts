import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { until } from './until'

const run = promisify(execFile)

/** Presses and releases keys, written as "ctrl+space". */
export const press = (environment: NodeJS.ProcessEnv, ...keys: string[]) =>
  run('xdotool', ['key', ...keys], { env: environment })

/** As quickly as a finger does. */
export const tapTwice = (environment: NodeJS.ProcessEnv, key: string) =>
  run('xdotool', ['key', '--delay', '150', key, key], { env: environment })

/** The title of the window that hears the keyboard. */
export const focusedWindow = (environment: NodeJS.ProcessEnv) =>
  run('xdotool', ['getactivewindow', 'getwindowname'], { env: environment }).then(
    ({ stdout }) => stdout.trim(),
    () => undefined, // No window has it.
  )

/** Gives the keyboard to the window with this title. */
export async function switchToWindow(environment: NodeJS.ProcessEnv, title: string) {
  await run('xdotool', ['search', '--onlyvisible', '--name', `^${title}$`, 'windowactivate'], { env: environment })
  await until(`${title} to have the keyboard`, async () => (await focusedWindow(environment)) === title)
}
