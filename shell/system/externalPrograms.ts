/*
 * Opens URLs, files and folders by passing them to `xdg-open`, after recording the call. The
 * shared helper never rejects: it resolves to an empty string on success and to an error message
 * otherwise.
 */
import { execFile } from 'node:child_process'
import { dirname } from 'node:path'
import { refuseUnknown } from '../missing'
import { record } from '../record'

/** In tests, the target is recorded instead of opened. */
function open(target: string): Promise<string> {
  if (process.env.SHELL_RECORD) return Promise.resolve('')
  return new Promise((resolve) => {
    execFile('xdg-open', [target], (error) => resolve(error ? `Cannot open ${target}: ${error.message}` : ''))
  })
}

/** Electron's `shell`. */
export const shell = refuseUnknown(
  {
    async openExternal(url: string): Promise<void> {
      record('shell.openExternal', url)
      const failure = await open(url)
      // `openExternal` reports a failure by rejecting, whereas `openPath` resolves to the message.
      if (failure) throw new Error(failure)
    },
    openPath(path: string): Promise<string> {
      record('shell.openPath', path)
      return open(path)
    },
    showItemInFolder(path: string): void {
      record('shell.showItemInFolder', path)
      void open(dirname(path))
    },
    beep: () => record('shell.beep'),
  } satisfies Partial<Electron.Shell>,
  'electron.shell',
)
