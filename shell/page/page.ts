import { refuseUnknown } from '../missing'
import { menuPlace, suppressBrowserHabits } from './browserHabits'
import { contextBridge } from './contextBridge'
import { followFilePaths } from './filePaths'
import { createIpcRenderer } from './ipcRenderer'
import { BINDING, type MenuEntry, type PageSettings, QUESTION } from './messages'
import { followPaintedAreas } from './paintedAreas'
import { guardRecording } from './permissions'
import { showPopupMenu } from './popupMenu'
import { guardWebSockets } from './webSockets'

type Preload = (
  require: (name: string) => unknown,
  module: { exports: unknown },
  exports: unknown,
  process: object,
  console: Console,
) => void

/**
 * Pages may not open windows, and Electron reports that synchronously. Without an opener, Chromium creates the window
 * (which the shell closes unseen) independently, so this page does not block on it.
 */
function answerNoWindow(): void {
  const open = window.open.bind(window)
  window.open = (url, target, features = '') => {
    const isFrameOfPage = ['_self', '_parent', '_top'].includes(target ?? '')
    return open(url, target, isFrameOfPage ? features : `${features},noopener`)
  }
}

/**
 * Runs at the start of every document, before any page script. As in Electron, iframes get no bridge: the bindings that
 * the browser added for it are removed from them.
 */
export function startPage(settings: PageSettings, preload: Preload): void {
  const globals = window as unknown as Record<string, unknown>
  const sendText = globals[BINDING] as ((text: string) => void) | undefined
  delete globals[BINDING]
  if (window.parent !== window || !sendText) return

  const ipcRenderer = createIpcRenderer(sendText)
  answerNoWindow()
  suppressBrowserHabits((question, ...values) => void ipcRenderer.invoke(QUESTION + question, ...values))
  ipcRenderer.on(`${QUESTION}menu`, (_event, entries: MenuEntry[], place?: { x: number; y: number }) =>
    showPopupMenu(entries, place ?? menuPlace(), (index) => void ipcRenderer.invoke(`${QUESTION}menu choice`, index)),
  )
  if (settings.isTransparent) followPaintedAreas((areas) => void ipcRenderer.invoke(`${QUESTION}painted areas`, areas))
  guardRecording((question, ...values) => ipcRenderer.invoke(QUESTION + question, ...values))
  guardWebSockets((url) => ipcRenderer.sendSync(`${QUESTION}may connect`, url) !== false)
  const getPathForFile = followFilePaths((question, count) => ipcRenderer.invoke(QUESTION + question, count))
  const webUtils = { getPathForFile } satisfies Partial<Electron.WebUtils>
  const electron = refuseUnknown({ contextBridge, ipcRenderer, webUtils }, 'electron')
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
