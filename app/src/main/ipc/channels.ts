/** The main process's end of the channels. A handler runs only after its sender was checked against the channel's windows. */
import { type BrowserWindow, type IpcMainEvent, type IpcMainInvokeEvent, ipcMain, type WebContents } from 'electron'
import {
  type CallOf,
  type Messages,
  messages,
  type Requests,
  requests,
  type SyncRequests,
  syncRequests,
  type WindowMessages,
  type WindowName,
} from '../../shared/channels'
import { assertTrustedSender } from '../utils/security'
import { getWindows } from '../windowManager'

type Args<Entry> = Parameters<CallOf<Entry>>
type Answer<Entry> = ReturnType<CallOf<Entry>>

// Looked up by name, so that the compiler knows a handler's whole signature before it reads the handler.
type RequestHandlers = {
  [Name in keyof Requests]: (
    event: IpcMainInvokeEvent,
    ...args: Args<Requests[Name]>
  ) => Answer<Requests[Name]> | Promise<Answer<Requests[Name]>>
}
type MessageHandlers = { [Name in keyof Messages]: (event: IpcMainEvent, ...args: Args<Messages[Name]>) => void }
type SyncRequestHandlers = {
  [Name in keyof SyncRequests]: (event: IpcMainEvent, ...args: Args<SyncRequests[Name]>) => Answer<SyncRequests[Name]>
}

/** Answers a refused sender in place of the error that it gets otherwise. */
type Refusals = { [Name in keyof Requests]: (error: Error) => Answer<Requests[Name]> }

function checkSender(event: IpcMainEvent | IpcMainInvokeEvent, names: readonly WindowName[]) {
  // No names: any page of the application may ask. Names without a window: nobody may.
  assertTrustedSender(event, names.length ? getWindows(names) : undefined)
}

/** Answers a request. What the handler throws reaches the page as its message only. */
export function answer<Name extends keyof Requests>(
  name: Name,
  handler: RequestHandlers[Name],
  refused?: Refusals[Name],
) {
  ipcMain.handle(name, (event, ...args) => {
    try {
      checkSender(event, requests[name].windows)
    } catch (error) {
      if (refused) return refused(error as Error)
      throw error
    }
    return handler(event, ...(args as Args<Requests[Name]>))
  })
}

/** Receives a one-way message. */
export function listen<Name extends keyof Messages>(
  name: Name,
  handler: MessageHandlers[Name],
  refused?: (error: Error) => void,
) {
  ipcMain.on(name, (event, ...args) => {
    try {
      checkSender(event, messages[name].windows)
    } catch (error) {
      if (refused) return refused(error as Error)
      throw error
    }
    handler(event, ...(args as Args<Messages[Name]>))
  })
}

/** Answers a request for which the page stands still: a failure answers nothing, so that the page goes on. */
export function answerSync<Name extends keyof SyncRequests>(name: Name, handler: SyncRequestHandlers[Name]) {
  ipcMain.on(name, (event, ...args) => {
    let result: Answer<SyncRequests[Name]> | null = null
    try {
      checkSender(event, syncRequests[name].windows)
      result = handler(event, ...(args as Args<SyncRequests[Name]>))
    } finally {
      event.returnValue = result
    }
  })
}

/** Sends to a page; one that is gone gets nothing. */
export function sendToPage<Name extends keyof WindowMessages>(
  page: WebContents | null | undefined,
  name: Name,
  ...args: WindowMessages[Name]
) {
  if (page && !page.isDestroyed()) page.send(name, ...args)
}

/** Sends to a window's page; a window that is absent or gone gets nothing. */
export function sendToWindow<Name extends keyof WindowMessages>(
  window: BrowserWindow | null | undefined,
  name: Name,
  ...args: WindowMessages[Name]
) {
  if (window && !window.isDestroyed()) sendToPage(window.webContents, name, ...args)
}
