import { setupAppStateHandlers } from './ipc/appStateHandlers'

/** Installs the request channels, one family after the other. Recording listeners run in the order in which families add them. */
export function setupIpcHandlers(): void {
  setupAppStateHandlers()
}
