/** In production the bridge logs only errors. The page's own console is not affected. */
export function silenceConsole(): void {
  const { env, execPath } = process
  // Only Electron's own executable has this name: an installed application is renamed.
  const runsUnpackaged = /[\\/]electron[^\\/]*$/i.test(execPath)
  if (env.NODE_ENV === 'development' || env.VUDEDIR_VERBOSE_LOGS === '1' || runsUnpackaged) return
  for (const method of ['log', 'info', 'debug', 'warn'] as const) console[method] = () => {}
}
