/** The bridge keeps quiet on a user's machine, errors aside. The page's own console is not touched. */
export function silenceConsole(): void {
  const { env, execPath } = process
  // Only the program that Electron itself ships is called so: an installed application has its own name.
  const runsUnpackaged = /[\\/]electron[^\\/]*$/i.test(execPath)
  if (env.NODE_ENV === 'development' || env.VUDEDIR_VERBOSE_LOGS === '1' || runsUnpackaged) return
  for (const method of ['log', 'info', 'debug', 'warn'] as const) console[method] = () => {}
}
