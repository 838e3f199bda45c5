import { type ChildProcess, execFileSync } from 'node:child_process'
import { once } from 'node:events'
import type { Readable, Stream } from 'node:stream'
import { fileURLToPath } from 'node:url'
import { startProgram } from './programs'

const openboxSettings = fileURLToPath(new URL('openbox.xml', import.meta.url))

/** A private X display with a window manager. Set DISPLAY to its address. */
export async function startDisplay(environment: NodeJS.ProcessEnv) {
  const options = ['-displayfd', '3', '-screen', '0', '1600x1000x24', '-nolisten', 'tcp', '-noreset']
  const server = startProgram('Xvfb', options, {
    env: { PATH: environment.PATH }, // No HOME, so that it is stopped last: a browser misbehaves without its display.
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  })
  const address = `:${await firstOutput('Xvfb', server, server.stdio[3])}`

  const windowManager = startProgram('openbox', ['--config-file', openboxSettings, '--startup', 'echo ready'], {
    env: { ...environment, DISPLAY: address },
    stdio: ['ignore', 'pipe', 'ignore'],
  })
  await firstOutput('openbox', windowManager, windowManager.stdout)
  return { address, stop: () => server.kill() }
}

/** Both programs write something once they are ready. */
async function firstOutput(name: string, program: ChildProcess, output: Stream | null | undefined) {
  const failed = once(program, 'exit').then(() => Promise.reject(new Error(`${name} ended as soon as it was started.`)))
  const [text] = await Promise.race([once(output as Readable, 'data'), failed])
  return String(text).trim()
}

export const savePicture = (environment: NodeJS.ProcessEnv, file: string) =>
  execFileSync('import', ['-window', 'root', file], { env: environment })
