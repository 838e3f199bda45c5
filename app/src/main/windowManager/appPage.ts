import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { app, type WebPreferences } from 'electron'
import { DEVELOPMENT_SERVER, usesDevelopmentServer } from '../utils/runMode'

/** Every page is sandboxed, and gets only the bridge, isolated from its own scripts. */
export const pagePreferences = (): WebPreferences => ({
  preload: path.join(app.getAppPath(), 'build/preload.js'),
  nodeIntegration: false,
  contextIsolation: true,
  sandbox: true,
})

/** The URL of a page. `index.html` is the main window's. */
export const pageAddress = (file: string): string =>
  usesDevelopmentServer()
    ? `${DEVELOPMENT_SERVER}/${file === 'index.html' ? '' : file}`
    : pathToFileURL(path.join(app.getAppPath(), 'build/pages', file)).href
