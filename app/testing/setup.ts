import { rmSync } from 'node:fs'
import { afterAll, afterEach, beforeEach, vi } from 'vitest'
import * as electron from './electron'
import { restorePlatform } from './platform'
import { cancelPageTimers } from './testPages'

// Not an alias: after `vi.resetModules()` the application must still get the instance that the test holds.
vi.mock('electron', () => electron)

beforeEach(electron.resetElectron)
afterEach(restorePlatform)
afterEach(cancelPageTimers)
afterAll(() => rmSync(electron.filesFolder, { recursive: true, force: true }))
