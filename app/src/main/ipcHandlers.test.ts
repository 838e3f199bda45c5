import { expect, it, vi } from 'vitest'
import { ipcMain } from '../../testing/electron'
import { messages, requests, syncRequests } from '../shared/channels'
import { setupIpcHandlers } from './ipcHandlers'
import { setupSignInGate } from './signIn/signInGate'

// These would load native packages or start helper processes.
vi.mock('./audio/audioDucking')
vi.mock('./caretContext/caretContextReader')
vi.mock('./storage/secretStore')
vi.mock('./utils/keyboardShortcuts')

/** The entry script registers these itself, before the rest of the application is loaded. */
const REGISTERED_AT_START: (keyof typeof syncRequests)[] = [
  'local-mode:get-startup-active',
  'public-runtime-config:get',
]

it('registers exactly one handler for every declared channel', () => {
  setupIpcHandlers()
  setupSignInGate()

  const listened = ipcMain.eventNames().flatMap((name) => ipcMain.listeners(name).map(() => name))
  expect([...ipcMain.handlers.keys()].sort()).toEqual(Object.keys(requests).sort())
  expect([...listened, ...REGISTERED_AT_START].sort()).toEqual(Object.keys({ ...messages, ...syncRequests }).sort())
})
