import { execFileSync } from 'node:child_process'
import { once } from 'node:events'
import type { Readable } from 'node:stream'
import { fileURLToPath } from 'node:url'
import { startProgram } from './programs'

const openboxSettings = fileURLToPath(new URL('openbox.xml', import.meta.url))

/** A screen of its own with a window manager. Answers its address for the environment variable DISPLAY. */
export async function startDisplay(environment: NodeJS.ProcessEnv) {
  const server = startProgram(
    'Xvfb',
    ['-displayfd', '3', '-screen', '0', '1600x1000x24', '-nolisten', 'tcp', '-noreset'],
    {
      env: environment,
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    },
  )
  const [number] = await once(server.stdio[3] as Readable, 'data')
  const display = `:${String(number).trim()}`

  const windowManager = startProgram('openbox', ['--config-file', openboxSettings, '--startup', 'echo ready'], {
    env: { ...environment, DISPLAY: display },
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  await once(windowManager.stdout as Readable, 'data')
  return display
}

export const savePicture = (environment: NodeJS.ProcessEnv, file: string) =>
  execFileSync('import', ['-window', 'root', file], { env: environment })
