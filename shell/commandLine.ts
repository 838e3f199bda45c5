import { resolve } from 'node:path'

/**
 * `electron [switches] application [arguments]`: the application is the first argument that is not a switch. Everything
 * before it goes to the browser.
 */
export function splitCommandLine(args: readonly string[]): { switches: string[]; application?: string } {
  const index = args.findIndex((arg) => !arg.startsWith('-'))
  if (index === -1) return { switches: [...args] }
  return { switches: args.slice(0, index), application: resolve(args[index] as string) }
}
