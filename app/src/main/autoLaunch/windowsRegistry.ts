/** Registry access for start at login, through Windows' `reg` program. */
import { execFileSync } from 'node:child_process'
import { errorMessage } from '../../shared/errors'

const RUN_KEY = 'HKCU\\SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Run'
const PACKAGES_KEY =
  'HKCU\\Software\\Classes\\Local Settings\\Software\\Microsoft\\Windows\\CurrentVersion\\AppModel\\SystemAppData'
/** The executable of an unpackaged run. */
const DEVELOPMENT_RUNTIME = /node_modules[\\/]electron[\\/]dist[\\/]electron\.exe/i
/** The call blocks the main process. */
const TIME_LIMIT_MS = 5000

const reg = (...args: string[]) =>
  execFileSync('reg', args, {
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'ignore'],
    windowsHide: true,
    timeout: TIME_LIMIT_MS,
  })

/** "Maker.App_k3j9" for a program in "WindowsApps\Maker.App_2.1.0.0_x64__k3j9". */
export function getPackageFamilyName(): string | null {
  const pieces = /\\WindowsApps\\([^\\]+)/i.exec(process.execPath)?.[1]?.split('_') ?? []
  return pieces.length < 2 ? null : `${pieces[0]}_${pieces.at(-1)}`
}

/** Null when it cannot be read, as before Windows has registered the task. */
export function readStartupTaskState(taskId: string): number | null {
  const family = getPackageFamilyName()
  if (!family) return null
  try {
    const output = reg('query', `${PACKAGES_KEY}\\${family}\\${taskId}`, '/v', 'State')
    const digits = /State\s+REG_DWORD\s+0x([\da-f]+)/i.exec(output)?.[1]
    return digits ? Number.parseInt(digits, 16) : null
  } catch {
    return null
  }
}

/** A Run entry left by an unpackaged run opens the bare runtime at every login. */
export function removeStaleDevRunEntries(): void {
  if (process.platform !== 'win32') return
  for (const { name, data } of readRunEntries()) {
    if (!DEVELOPMENT_RUNTIME.test(data)) continue
    try {
      reg('delete', RUN_KEY, '/v', name, '/f')
      console.warn('AutoLaunchManager: Removed stale dev auto-launch entry.', { name, data })
    } catch (error) {
      console.error('AutoLaunchManager: Failed to remove stale dev auto-launch entry.', { name, error })
    }
  }
}

function readRunEntries(): { name: string; data: string }[] {
  try {
    const lines = reg('query', RUN_KEY).matchAll(/^ {4}(\S.*?) {4,}REG_\w+ {4,}(.*)$/gm)
    return [...lines].map(([, name = '', data = '']) => ({ name, data }))
  } catch (error) {
    console.warn('AutoLaunchManager: Could not read Run key for dev cleanup.', errorMessage(error))
    return []
  }
}
