import { execFile } from 'node:child_process'
import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { startProgram } from './programs'
import { until } from './until'

const run = promisify(execFile)

/**
 * A D-Bus session with an unlocked keyring, like a desktop's. Returns the value for DBUS_SESSION_BUS_ADDRESS.
 */
export async function startSecretService(environment: NodeJS.ProcessEnv, folder: string) {
  const socket = join(folder, 'bus')
  const settings = join(folder, 'bus.conf')
  // Without the system's service folders the bus autostarts nothing, so no call waits for a portal or a dialog.
  writeFileSync(
    settings,
    `<!DOCTYPE busconfig PUBLIC "-//freedesktop//DTD D-Bus Bus Configuration 1.0//EN" "http://www.freedesktop.org/standards/dbus/1.0/busconfig.dtd">
<busconfig>
  <type>session</type>
  <listen>unix:path=${socket}</listen>
  <policy context="default"><allow send_destination="*" eavesdrop="true"/><allow eavesdrop="true"/><allow own="*"/></policy>
</busconfig>
`,
  )
  startProgram('dbus-daemon', ['--nofork', '--nopidfile', `--config-file=${settings}`], {
    env: environment,
    stdio: 'ignore',
  })
  await until('the message bus', () => existsSync(socket))

  const address = `unix:path=${socket}`
  const onBus = { ...environment, DBUS_SESSION_BUS_ADDRESS: address }
  const keyring = startProgram('gnome-keyring-daemon', ['--foreground', '--unlock', '--components=secrets'], {
    env: onBus,
    stdio: ['pipe', 'ignore', 'ignore'],
  })
  keyring.stdin?.end('\n')
  const owner = ['--session', '--print-reply', '--dest=org.freedesktop.DBus', '/', 'org.freedesktop.DBus.GetNameOwner']
  await until('the keyring', () => run('dbus-send', [...owner, 'string:org.freedesktop.secrets'], { env: onBus }))
  return address
}
