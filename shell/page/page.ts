import { refuseUnknown } from '../missing'
import { contextBridge } from './contextBridge'
import { createIpcRenderer } from './ipcRenderer'
import { BINDING, type PageSettings } from './messages'

type Preload = (
  require: (name: string) => unknown,
  module: { exports: unknown },
  exports: unknown,
  process: object,
  console: Console,
) => void

/**
 * Runs at the very start of every document, before any script of the page. Frames inside a page get nothing, as in Electron; what
 * the browser put there for the bridge is taken away from them.
 */
export function startPage(settings: PageSettings, preload: Preload): void {
  const globals = window as unknown as Record<string, unknown>
  const sendText = globals[BINDING] as ((text: string) => void) | undefined
  delete globals[BINDING]
  if (window.parent !== window || !sendText) return

  const electron = refuseUnknown({ contextBridge, ipcRenderer: createIpcRenderer(sendText) }, 'electron')
  const requirePart = (name: string) => {
    if (name === 'electron' || name === 'electron/renderer') return electron
    throw new Error(`module not found: ${name}`)
  }
  const module = { exports: {} }
  // The bridge may silence its own console without silencing the page's.
  const ownConsole = Object.create(console)
  const process = refuseUnknown(
    { ...settings.process, type: 'renderer', sandboxed: true, contextIsolated: true },
    'process',
  )
  try {
    preload(requirePart, module, module.exports, process, ownConsole)
  } catch (error) {
    console.error(`Unable to load preload script: ${settings.preloadPath}`)
    console.error(error)
  }
}
