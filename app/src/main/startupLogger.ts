/**
 * A last-resort log of the start-up steps. It lives outside the user-data folder, is written synchronously, and never
 * fails the launch.
 */
import { appendFileSync, existsSync, mkdirSync, renameSync, rmSync, statSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'

const STARTUP_LOG_MAX_BYTES = 5 * 1024 * 1024
const STARTUP_LOG_BACKUP_COUNT = 3

let hasRecorded = false

export function recordStartupStep(step: string, details = ''): void {
  try {
    const file = getStartupLogPath()
    if (!hasRecorded) rotateStartupLogIfNeeded()
    hasRecorded = true
    appendFileSync(file, `[${new Date().toISOString()}] ${step}${details && ` :: ${details}`}\n`)
  } catch {
    // A full disk must not keep the application from starting.
  }
}

export function getStartupLogPath(): string {
  const folder = startupLogFolder(process.platform, process.env, os.homedir())
  try {
    mkdirSync(folder, { recursive: true })
  } catch {
    // Without the folder the steps are lost, but start-up continues.
  }
  return path.join(folder, 'startup.log')
}

/** Keeps the latest `backupCount` files beside the log: ".1" is the newest. */
export function rotateStartupLogIfNeeded(
  file = getStartupLogPath(),
  maxBytes = STARTUP_LOG_MAX_BYTES,
  backupCount = STARTUP_LOG_BACKUP_COUNT,
): boolean {
  try {
    const stats = statSync(file)
    if (!stats.isFile() || stats.size < maxBytes) return false
    for (let i = backupCount; i >= 1; i--) {
      const source = i === 1 ? file : `${file}.${i - 1}`
      if (!existsSync(source)) continue
      rmSync(`${file}.${i}`, { force: true })
      renameSync(source, `${file}.${i}`)
    }
    return true
  } catch {
    return false
  }
}

export function startupLogFolder(platform: NodeJS.Platform, env: NodeJS.ProcessEnv, home: string): string {
  const family = packageFamilyName(env)
  if (env.LOCALAPPDATA && family) return path.join(env.LOCALAPPDATA, 'Packages', family, 'LocalCache', 'Vudedir')
  if (platform === 'darwin') return path.join(home, 'Library', 'Logs', 'Vudedir')
  if (platform === 'win32') return path.join(env.LOCALAPPDATA || home, 'Vudedir', 'Logs')
  return path.join(home, '.config', 'vudedir', 'logs')
}

/** A Store package may write to its own folders only. */
function packageFamilyName(env: NodeJS.ProcessEnv): string | undefined {
  const given = env.PACKAGE_FAMILY_NAME || env.APPX_PACKAGE_FAMILY_NAME
  if (given) return given
  const fields = env.PACKAGE_FULL_NAME?.split('_') ?? []
  return fields.length >= 2 ? `${fields[0]}_${fields.at(-1)}` : undefined
}
