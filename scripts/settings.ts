import { homedir } from 'node:os'
import { join } from 'node:path'
import { createJsonStore } from '../app/src/main/storage/jsonStore'
import { readHotkey } from '../app/src/shared/hotkeys'

/** The folder where the application stores its user data. */
export function settingsFolder(environment = process.env, home = homedir()) {
  const folders: Partial<Record<NodeJS.Platform, string>> = {
    darwin: join(home, 'Library/Application Support'),
    win32: environment.APPDATA,
  }
  return join(folders[process.platform] ?? environment.XDG_CONFIG_HOME ?? join(home, '.config'), 'Vudedir')
}

/** The application's defaults for these clash with Linux window manager shortcuts. */
const LINUX_HOTKEYS = {
  recordHotkey: 'Control+Space',
  cancelHotkey: 'Control+Alt+Space',
  regenerateHotkey: 'Control+Alt+R',
}

/** Keeps the user's own choices. Returns the hotkeys for dictation and Ask. */
export function storeLinuxHotkeys(folder: string) {
  const store = createJsonStore(() => join(folder, 'settings.json'))
  for (const [name, hotkey] of Object.entries(LINUX_HOTKEYS)) if (!store.has(name)) store.set(name, hotkey)
  return { dictate: store.get('recordHotkey', ''), ask: readHotkey('promptHotkey', store.get('promptHotkey')) }
}
