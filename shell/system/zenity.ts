import { execFile } from 'node:child_process'

/** Native desktop dialogs. Returns nothing if the user dismisses one, if zenity is missing, or in a test. */
export function askWithZenity(args: string[]): Promise<string | undefined> {
  if (process.env.SHELL_RECORD) return Promise.resolve(undefined)
  return new Promise((resolve) => {
    execFile('zenity', args, (_error, output) => resolve(output.trim() || undefined))
  })
}
