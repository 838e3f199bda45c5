import path from 'node:path'
import { app } from 'electron'
import log from 'electron-log/node'

const MAIN_LOG_MAX_BYTES = 5 * 1024 * 1024

/** Copies the main process's console output to `main.log`, and returns that file's path. */
export function setupMainLog(): string {
  const file = path.join(app.getPath('userData'), 'logs', 'main.log')
  log.transports.file.resolvePathFn = () => file
  log.transports.file.level = 'info'
  log.transports.file.format = '{h}:{i}:{s}.{ms} {level} {text}'
  log.transports.file.maxSize = MAIN_LOG_MAX_BYTES
  Object.assign(console, log.functions)
  return file
}
