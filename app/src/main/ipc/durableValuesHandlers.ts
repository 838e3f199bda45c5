import path from 'node:path'
import { app } from 'electron'
import { answerSync } from '../messaging/channels'
import { createJsonStore } from '../storage/jsonStore'
import { writeFileOrOverwrite } from '../storage/writeFileAtomically'

/** The main window's values that must survive a power cut. The page waits until the file is written. */
export function setupDurableValuesHandlers(): void {
  const store = createJsonStore(() => path.join(app.getPath('userData'), 'device-state.json'), writeFileOrOverwrite)

  answerSync('durable-values:read', () => {
    try {
      return store.readAll() as Record<string, string>
    } catch {
      // The store has logged the error. The window storage still has the values.
      return {}
    }
  })
  answerSync('durable-values:write', (_event, changes) => {
    try {
      const content = { ...store.readAll(), ...changes }
      store.replaceAll(Object.fromEntries(Object.entries(content).filter(([, value]) => value !== null)))
      return true
    } catch (error) {
      console.error('Failed to store durable values:', error)
      return false
    }
  })
}
