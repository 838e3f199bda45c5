import { homedir } from 'node:os'
import { join } from 'node:path'
import { createJsonStore } from '../app/src/main/storage/jsonStore'

/** Where the application keeps everything of its user. */
export function settingsFolder(environment = process.env, home = homedir()) {
  const folders: Partial<Record<NodeJS.Platform, string>> = {
    darwin: join(home, 'Library/Application Support'),
    win32: environment.APPDATA,
  }
  return join(folders[process.platform] ?? environment.XDG_CONFIG_HOME ?? join(home, '.config'), 'Vudedir')
}

/** The dictation hotkey that the application has by itself does not work on Linux. Answers the one that holds there. */
export function storeLinuxHotkey(folder: string) {
  const store = createJsonStore(() => join(folder, 'settings.json'))
  if (!store.has('recordHotkey')) store.set('recordHotkey', 'Control+Space')
  return store.get('recordHotkey', '')
}
