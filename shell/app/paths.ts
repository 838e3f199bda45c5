/*
 * Resolves folder names to paths. `get` prefers a path that was set and otherwise derives one in
 * `standard`, which calls `get` again for the parent folder. That recursion carries a changed
 * parent to its subfolders: with `userData` set to `/tmp/a`, `logs` is `/tmp/a/logs`.
 */
import { readFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'

const USER_FOLDERS = {
  desktop: 'Desktop',
  documents: 'Documents',
  downloads: 'Downloads',
  music: 'Music',
  pictures: 'Pictures',
  videos: 'Videos',
} as const

/** The folders behind `app.getPath`. A path set by the application wins, and its subfolders move with it. */
export class Paths {
  private readonly set = new Map<string, string>()

  constructor(
    private readonly applicationName: () => string,
    private readonly program: string,
  ) {}

  setPath(name: string, path: string): void {
    // Called only for its error: a name that `get` does not know throws here, before anything is
    // stored.
    this.get(name)
    this.set.set(name, path)
  }

  get(name: string): string {
    const path = this.set.get(name) ?? this.standard(name)
    if (path === undefined) throw new Error(`Failed to get '${name}' path`)
    return path
  }

  private standard(name: string): string | undefined {
    const home = homedir()
    if (name in USER_FOLDERS) return userFolder(name as keyof typeof USER_FOLDERS, this.get('appData'), home)
    switch (name) {
      case 'home':
        return home
      case 'appData':
        // `||` treats an empty variable like a missing one.
        return process.env.XDG_CONFIG_HOME || join(home, '.config')
      case 'userData':
        return join(this.get('appData'), this.applicationName())
      case 'sessionData':
        return this.get('userData')
      case 'logs':
        return join(this.get('userData'), 'logs')
      case 'crashDumps':
        return join(this.get('userData'), 'Crashpad')
      case 'temp':
        return tmpdir()
      case 'exe':
      case 'module':
        return this.program
    }
  }
}

/** Reads the desktop's user-dirs.dirs, which has lines such as XDG_MUSIC_DIR="$HOME/Music". */
function userFolder(name: keyof typeof USER_FOLDERS, configuration: string, home: string): string {
  // `downloads` is the exception, as its key is singular: XDG_DOWNLOAD_DIR.
  const key = `XDG_${name === 'downloads' ? 'DOWNLOAD' : name.toUpperCase()}_DIR`
  try {
    const lines = readFileSync(join(configuration, 'user-dirs.dirs'), 'utf8')
    const value = new RegExp(`^${key}="(.*)"$`, 'm').exec(lines)?.[1]
    if (value) return value.replace('$HOME', home)
  } catch {
    // Machines without a desktop have no such file.
  }
  // Also reached when the file has no line for the folder or an empty value.
  return join(home, USER_FOLDERS[name])
}
