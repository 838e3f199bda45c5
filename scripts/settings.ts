import { homedir } from 'node:os'
import { join } from 'node:path'
import { createJsonStore } from '../app/src/main/storage/jsonStore'
import { readHotkey } from '../app/src/shared/hotkeys'

/** Where the application keeps everything of its user. */
export function settingsFolder(environment = process.env, home = homedir()) {
  const folders: Partial<Record<NodeJS.Platform, string>> = {
    darwin: join(home, 'Library/Application Support'),
    win32: environment.APPDATA,
  }
  return join(folders[process.platform] ?? environment.XDG_CONFIG_HOME ?? join(home, '.config'), 'Vudedir')
}

/** What the application has for these by itself does not work on Linux, where window managers use it. */
const LINUX_HOTKEYS = {
  recordHotkey: 'Control+Space',
  cancelHotkey: 'Control+Alt+Space',
  regenerateHotkey: 'Control+Alt+R',
}

/** Leaves what the user has chosen. Answers the hotkeys that dictate and ask. */
export function storeLinuxHotkeys(folder: string) {
  const store = createJsonStore(() => join(folder, 'settings.json'))
  for (const [name, hotkey] of Object.entries(LINUX_HOTKEYS)) if (!store.has(name)) store.set(name, hotkey)
  return { dictate: store.get('recordHotkey', ''), ask: readHotkey('promptHotkey', store.get('promptHotkey')) }
}
