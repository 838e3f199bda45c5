import path from 'node:path'
import { app } from 'electron'
import { createJsonStore } from './storage/jsonStore'

/** The settings that the main process's modules share: hotkeys, trigger switches, interface language and others. */
export const settingsStore = createJsonStore(() => path.join(app.getPath('userData'), 'settings.json'))
