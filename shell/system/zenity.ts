import { execFile } from 'node:child_process'

/** The desktop's own dialogs. Answers nothing when the user dismisses one, when there are none, and in a test, which has no user. */
export function askWithZenity(args: string[]): Promise<string | undefined> {
  if (process.env.SHELL_RECORD) return Promise.resolve(undefined)
  return new Promise((resolve) => {
    execFile('zenity', args, (_error, output) => resolve(output.trim() || undefined))
  })
}
