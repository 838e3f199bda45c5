import { homedir } from 'node:os'
import { join } from 'node:path'
import { createJsonStore } from '../app/src/main/storage/jsonStore'
import { type HotkeyName, readHotkey } from '../app/src/shared/hotkeys'

/** The folder where the application stores its user data. */
export function settingsFolder(environment = process.env, home = homedir()) {
  const folders: Partial<Record<NodeJS.Platform, string>> = {
    darwin: join(home, 'Library/Application Support'),
    win32: environment.APPDATA,
  }
  return join(folders[process.platform] ?? environment.XDG_CONFIG_HOME ?? join(home, '.config'), 'Vudedir')
}

/** The hotkeys for dictation and Ask: the user's own choices, or the defaults. */
export function readHotkeys(folder: string) {
  const store = createJsonStore(() => join(folder, 'settings.json'))
  const read = (name: HotkeyName) => readHotkey(name, store.get(name))
  return { dictate: read('recordHotkey'), ask: read('promptHotkey') }
}
