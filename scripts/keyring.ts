import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startSecretService } from '../journeys/desk/secretService'
import { hasSessionBus } from './install.mjs'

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
