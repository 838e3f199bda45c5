import { createRequire } from 'node:module'
import type { AppUpdater } from 'electron-updater'

/** Loading it sets up the system's update framework, so it is loaded only where updates are supported. */
export const loadUpdateClient = (): AppUpdater => createRequire(import.meta.url)('electron-updater').autoUpdater
