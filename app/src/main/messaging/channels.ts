/**
 * The main process's side of the channels. A handler runs only after its sender is checked against the channel's
 * windows.
 */
import { type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from 'electron'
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
import { sendToWindow } from './windowMessages'

export { sendToPage, sendToWindow } from './windowMessages'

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

/** What a refused sender receives instead of an error. */
type Refusals<Table> = { [Name in keyof Table]: (error: Error) => Answer<Table[Name]> }

/** Handles a request. If the handler throws, the page receives only the error's message. */
export function answer<Name extends keyof Requests>(
  name: Name,
  handler: RequestHandlers[Name],
  refused?: Refusals<Requests>[Name],
) {
  ipcMain.handle(name, (event, ...args) =>
    forTrustedSender(event, requests[name].windows, () => handler(event, ...(args as Args<Requests[Name]>)), refused),
  )
}

/** Receives a one-way message. */
export function listen<Name extends keyof Messages>(
  name: Name,
  handler: MessageHandlers[Name],
  refused?: (error: Error) => void,
) {
  ipcMain.on(name, (event, ...args) => {
    forTrustedSender(event, messages[name].windows, () => handler(event, ...(args as Args<Messages[Name]>)), refused)
  })
}

/** Handles a synchronous request. If the handler throws, the page receives null, so that it is never left blocked. */
export function answerSync<Name extends keyof SyncRequests>(
  name: Name,
  handler: SyncRequestHandlers[Name],
  refused?: Refusals<SyncRequests>[Name],
) {
  ipcMain.on(name, (event, ...args) => {
    let result: Answer<SyncRequests[Name]> | null = null
    try {
      result = forTrustedSender(
        event,
        syncRequests[name].windows,
        () => handler(event, ...(args as Args<SyncRequests[Name]>)),
        refused,
      )
    } finally {
      event.returnValue = result
    }
  })
}

function forTrustedSender<Result, Refused>(
  event: IpcMainEvent | IpcMainInvokeEvent,
  names: readonly WindowName[],
  handle: () => Result,
  refused?: (error: Error) => Refused,
): Result | Refused {
  try {
    // An empty list allows every page of the application. If none of the named windows exists, no page is allowed.
    assertTrustedSender(event, names.length ? getWindows(names) : undefined)
  } catch (error) {
    if (refused) return refused(error as Error)
    throw error
  }
  return handle()
}

/** Sends to each of the named windows that exists, in the given order. */
export function sendToWindows<Name extends keyof WindowMessages>(
  windows: readonly WindowName[],
  name: Name,
  ...args: WindowMessages[Name]
) {
  for (const window of getWindows(windows)) sendToWindow(window, name, ...args)
}
