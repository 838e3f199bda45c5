import { randomUUID } from 'node:crypto'
import path from 'node:path'
import { app } from 'electron'
import { answerSync } from '../messaging/channels'
import { createJsonStore } from '../storage/jsonStore'
import { writeFileOrOverwrite } from '../storage/writeFileAtomically'

const store = createJsonStore(() => path.join(app.getPath('userData'), 'device-state.json'), writeFileOrOverwrite)
const COMPUTER_ID_KEY = 'vudedir-installation'

/** Tells this computer's files from those of others that share a folder. Another one each time while it cannot be stored. */
export function readComputerId(): string {
  try {
    if (store.has(COMPUTER_ID_KEY)) return store.get(COMPUTER_ID_KEY, '')
  } catch {
    // The store has logged the error.
  }
  return renewComputerId()
}

/** For a computer that was set up from a copy of another one, and has its id. */
export function renewComputerId(): string {
  const id = randomUUID()
  try {
    store.set(COMPUTER_ID_KEY, id)
  } catch (error) {
    console.warn('The id of this computer cannot be stored:', error)
  }
  return id
}

/** The main window's values that must survive a power cut. The page waits until the file is written. */
export function setupDurableValuesHandlers(): void {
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
