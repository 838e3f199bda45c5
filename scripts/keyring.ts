import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startSecretService } from '../journeys/desk/secretService'
import { hasSessionBus } from './install.mjs'

/**
 * Without a keyring nobody stays signed in. A Linux that has no desktop session gets one for this run, whose secrets lie
 * in the given folder, readable to this user. Answers what the application has to be started with.
 */
export async function startMissingKeyring(folder: string) {
  if (process.platform !== 'linux' || hasSessionBus()) return {}
  const runtime = mkdtempSync(join(tmpdir(), 'vudedir-keyring-'))
  process.once('exit', () => rmSync(runtime, { recursive: true, force: true }))
  const environment = { ...process.env, XDG_DATA_HOME: folder, XDG_RUNTIME_DIR: runtime }
  return { DBUS_SESSION_BUS_ADDRESS: await startSecretService(environment, runtime) }
}
