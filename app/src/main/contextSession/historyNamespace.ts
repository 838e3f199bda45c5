/** The account whose history receives Ask's turns, as the main window last announced it. */
let historyNamespace: string | undefined

export const getHistoryNamespace = (): string | undefined => historyNamespace

/** Returns whether the account changed. The first announcement does not count as a change. */
export function setHistoryNamespace(namespace: string): boolean {
  if (typeof namespace !== 'string') return false
  const hasChanged = historyNamespace !== undefined && namespace !== historyNamespace
  historyNamespace = namespace
  return hasChanged
}
