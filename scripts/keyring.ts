import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startSecretService } from '../journeys/desk/secretService'
import { hasSessionBus, stop } from './install.mjs'

/** On Windows, the credential store's package needs a runtime that not every computer has. Without it, nothing would be kept. */
export async function checkCredentialStore() {
  if (process.platform !== 'win32') return
  await import('@napi-rs/keyring').catch(() =>
    stop(
      'Vudedir needs the Visual C++ runtime to keep your sign-in and API keys. Install it and try again:\n' +
        '  winget install Microsoft.VCRedist.2015+.x64',
    ),
  )
}

/**
 * Staying signed in requires a keyring. On Linux without a desktop session, this starts one for the run and stores its
 * secrets in the given folder, readable by this user. Returns the environment variables for the application.
 */
export async function startMissingKeyring(folder: string) {
  if (process.platform !== 'linux' || hasSessionBus()) return {}
  const runtime = mkdtempSync(join(tmpdir(), 'vudedir-keyring-'))
  process.once('exit', () => rmSync(runtime, { recursive: true, force: true }))
  const environment = { ...process.env, XDG_DATA_HOME: folder, XDG_RUNTIME_DIR: runtime }
  return { DBUS_SESSION_BUS_ADDRESS: await startSecretService(environment, runtime) }
}
