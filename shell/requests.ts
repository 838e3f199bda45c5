import { EventEmitter } from 'node:events'
import { refuseUnknown } from './missing'
import { QUESTION, type ToMain } from './page/messages'
import { decode, encode } from './values'
import type { WebContents } from './windows/webContents'

type Handler = Parameters<Electron.IpcMain['handle']>[1]

const handlers = new Map<string, Handler>()

function handle(channel: string, handler: Handler): void {
  if (handlers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`)
  handlers.set(channel, handler)
}

const members = {
  handle,
  handleOnce: (channel: string, handler: Handler) =>
    handle(channel, (event, ...values) => {
      handlers.delete(channel)
      return handler(event, ...values)
    }),
  removeHandler: (channel: string) => void handlers.delete(channel),
} satisfies Partial<Electron.IpcMain>

export const ipcMain = refuseUnknown(Object.assign(new EventEmitter(), members), 'electron.ipcMain')

type Question = (contents: WebContents, ...values: unknown[]) => unknown

/** Requests from the shell's page script travel like the application's, on separate channels. */
export function answerQuestion(name: string, answer: Question): void {
  handlers.set(QUESTION + name, (event, ...values) => answer(event.sender as unknown as WebContents, ...values))
}

/** Handles a message from a page's bridge. */
export function receiveMessage(contents: WebContents, text: string): void {
  const message = decode(text) as ToMain
  if (contents.isDestroyed()) {
    // Electron delivers nothing from here on. Chromium's page still runs until it has closed, and must not block that.
    if (message[0] === 'sync') syncAnswer(message[1]).resolve(encode(undefined))
  } else if (message[0] === 'send') {
    ipcMain.emit(message[1], eventFrom(contents), ...message[2])
  } else if (message[0] === 'invoke') {
    void answerInvocation(contents, message[1], message[2], message[3])
  } else {
    answerSync(contents, message[1], message[2], message[3])
  }
}

function eventFrom(contents: WebContents) {
  return {
    type: 'frame',
    sender: contents as unknown as Electron.WebContents,
    senderFrame: contents.mainFrame,
    processId: contents.id,
    frameId: 1,
    preventDefault: () => {},
    defaultPrevented: false,
    ports: [],
    reply: (channel: string, ...values: unknown[]) => contents.send(channel, ...values),
    returnValue: undefined as unknown,
  } satisfies Electron.IpcMainEvent
}

async function answerInvocation(contents: WebContents, id: number, channel: string, values: unknown[]): Promise<void> {
  try {
    const handler = handlers.get(channel)
    if (!handler) throw new Error(`No handler registered for '${channel}'`)
    const value = await handler(eventFrom(contents) as unknown as Electron.IpcMainInvokeEvent, ...values)
    if (!contents.isDestroyed()) contents.reply(['answer', id, value])
  } catch (error) {
    console.error(`Error occurred in handler for '${channel}':`, error)
    if (!contents.isDestroyed()) contents.reply(['failure', id, `Error invoking remote method '${channel}': ${error}`])
  }
}

/** How long a waiting page's message may take before its copy is handled instead. */
const LOST_AFTER_MS = 250

interface SyncAnswer {
  promise: Promise<string>
  resolve: (text: string) => void
  isAsked: boolean
}

/** Replies to pages blocked in `sendSync`. Request and reply are matched here, whichever arrives first. */
const syncAnswers = new Map<string, SyncAnswer>()

function syncAnswer(id: string): SyncAnswer {
  const known = syncAnswers.get(id)
  if (known) return known
  let resolve: (text: string) => void = () => {}
  const promise = new Promise<string>((settle) => {
    resolve = settle
  })
  const answer = { promise, resolve, isAsked: false }
  syncAnswers.set(id, answer)
  return answer
}

function answerSync(contents: WebContents, id: string, channel: string, values: unknown[]): void {
  const answer = syncAnswer(id)
  if (answer.isAsked) return
  answer.isAsked = true
  const { resolve } = answer
  const event = eventFrom(contents)
  if (channel.startsWith(QUESTION)) {
    void Promise.resolve(handlers.get(channel)?.(event as never, ...values)).then((value) => resolve(encode(value)))
    return
  }
  Object.defineProperty(event, 'returnValue', { set: (value: unknown) => resolve(encode(value)) })
  try {
    if (ipcMain.emit(channel, event, ...values)) return
    console.warn(
      `WebContents #${contents.id} called ipcRenderer.sendSync() with '${channel}' channel without listeners.`,
    )
    resolve(encode(undefined))
  } catch (error) {
    // The page must not block forever.
    resolve(encode(undefined))
    throw error
  }
}

/**
 * The message itself is preferred to its copy, because it arrives in order with the page's other messages. But Chromium
 * drops it while the page is being replaced, and the waiting page would then block its successor forever.
 */
export async function takeSyncAnswer(id: string, receiveCopy: () => void): Promise<string> {
  let isOverdue = false
  const timer = setTimeout(() => {
    isOverdue = true
    receiveCopy()
  }, LOST_AFTER_MS)
  const answer = await syncAnswer(id).promise
  clearTimeout(timer)
  // An overdue message may still arrive, and must not be handled a second time.
  if (!isOverdue) syncAnswers.delete(id)
  return answer
}
