// @ts-check
// Installs what the other scripts need on a machine that has only Node and npm. Uses only Node built-ins, because no
// packages may be installed yet.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

export const repository = fileURLToPath(new URL('..', import.meta.url))

// System requirements on Linux: a file whose presence is checked, and the Debian package that provides it.
const toStart = {
  chromium: 'chromium',
  xdotool: 'xdotool',
  'xdg-open': 'xdg-utils',
  ffmpeg: 'ffmpeg',
  zenity: 'zenity',
  amixer: 'alsa-utils',
}
const toKeepSecrets = {
  'dbus-daemon': 'dbus',
  'gnome-keyring-daemon': 'gnome-keyring',
}
const toDemonstrate = {
  ...toStart,
  ...toKeepSecrets,
  Xvfb: 'xvfb',
  openbox: 'openbox',
  import: 'imagemagick',
  pulseaudio: 'pulseaudio',
  pactl: 'pulseaudio-utils',
  flite: 'flite',
  '/usr/share/fonts/truetype/liberation': 'fonts-liberation',
}
const toTest = {
  ...toDemonstrate,
  'chromium-headless-shell': 'chromium-headless-shell',
  xclip: 'xclip',
  wmctrl: 'wmctrl',
  xterm: 'xterm',
  unzip: 'unzip',
  openssl: 'openssl',
  ip: 'iproute2',
  '/usr/share/pocketsphinx/test/data': 'pocketsphinx-testdata',
}

/** @param {'start' | 'demonstrate' | 'test' | 'package'} purpose */
export function install(purpose) {
  if (!packagesAreInstalled()) {
    console.log('Installing packages …')
    const npm = process.env.npm_execpath
    // With `--json` npm states the reason of a failure in one sentence, instead of its own log.
    const command = ['install', '--json', '--loglevel=silent']
    const options = /** @type {const} */ ({ cwd: repository, encoding: 'utf8', maxBuffer: 2 ** 28 })
    const { status, stdout } = npm
      ? spawnSync(process.execPath, [npm, ...command], options)
      : spawnSync(`npm ${command.join(' ')}`, { ...options, shell: true })
    if (status !== 0) stop(`The packages could not be installed: ${reasonOfFailure(stdout)}`)
  }
  if (process.platform !== 'linux' || purpose === 'package') return
  if (purpose === 'test') installSystemPackages(toTest)
  else if (purpose === 'demonstrate') installSystemPackages(toDemonstrate)
  else installSystemPackages(hasSessionBus() ? toStart : { ...toStart, ...toKeepSecrets })
}

/** Whether this is a desktop session with a keyring on its D-Bus. */
export const hasSessionBus = () =>
  Boolean(process.env.DBUS_SESSION_BUS_ADDRESS) || existsSync(join(process.env.XDG_RUNTIME_DIR ?? '', 'bus'))

/**
 * Prints the reason and exits.
 * @param {string} reason
 * @returns {never} */
export function stop(reason) {
  console.error(reason)
  process.exit(1)
}

/** @param {string | null} report */
function reasonOfFailure(report) {
  try {
    const { summary } = JSON.parse(report ?? '').error
    const [, reason] = /request to .+ failed, reason: (.+)/.exec(summary) ?? []
    return reason ? `the package registry cannot be reached (${reason}). Check your connection and try again.` : summary
  } catch {
    return 'npm did not say why. Run "npm install" to see its messages.'
  }
}

// npm keeps a lock file in node_modules that lists what is actually installed.
function packagesAreInstalled() {
  try {
    const wanted = JSON.parse(readFileSync(join(repository, 'package-lock.json'), 'utf8')).packages
    const present = JSON.parse(readFileSync(join(repository, 'node_modules/.package-lock.json'), 'utf8')).packages
    return Object.entries(wanted).every(
      ([path, { version, optional }]) =>
        path === '' || present[path]?.version === version || (optional && !present[path]),
    )
  } catch {
    return false
  }
}

/** @param {Record<string, string>} needed */
function installSystemPackages(needed) {
  const folders = (process.env.PATH ?? '').split(delimiter)
  const isThere = (/** @type {string} */ name) =>
    name.startsWith('/') ? existsSync(name) : folders.some((folder) => existsSync(join(folder, name)))
  const missing = Object.entries(needed).flatMap(([name, debianPackage]) => (isThere(name) ? [] : [debianPackage]))
  if (missing.length === 0) return

  const command = `apt-get install -y ${missing.join(' ')}`
  if (!isThere('apt-get')) stop(`Some programs are missing. Their Debian package names are: ${missing.join(' ')}`)
  if (process.getuid?.() !== 0) {
    stop(`Some system packages are missing. Run this and try again:\n  sudo apt-get update && sudo ${command}`)
  }
  console.log(`Installing system packages: ${missing.join(' ')} …`)
  const quietly = `export DEBIAN_FRONTEND=noninteractive; apt-get update -qq && ${command} -qq --no-install-recommends`
  const { status, stdout, stderr } = spawnSync('sh', ['-c', quietly], { encoding: 'utf8', maxBuffer: 2 ** 28 })
  if (status !== 0) stop(`${stdout.slice(-2000)}\n${stderr.slice(-2000)}\nCommand failed: ${command}`)
}
