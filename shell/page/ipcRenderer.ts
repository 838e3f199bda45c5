/*
 * Gives a page Electron's ipcRenderer on top of a text channel to the main process. Outgoing
 * messages are encoded, cut into pieces and passed to sendText; incoming pieces arrive through a
 * hidden function on window, are joined and decoded, and then go to the listeners of a channel or
 * settle a waiting invoke. invoke and sendSync draw their ids from the same counter. sendSync
 * cannot wait for an incoming message, so it gets its answer from a blocking request.
 */
import { refuseUnknown } from '../missing'
import { createAssembly, piecesOf } from '../pieces'
import { decode, encode } from '../values'
import { RECEIVER, SYNC_ADDRESS, type ToMain, type ToPage } from './messages'

type Listener = (event: Electron.IpcRendererEvent, ...values: never[]) => void

/** Requests and messages between this page and the main process. */
export function createIpcRenderer(sendText: (text: string) => void) {
  const listeners = new Map<string, { listener: Listener; once: boolean }[]>()
  // Invocations without an answer yet, by id.
  const waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>()
  // The counter starts at 0 in each document, so sendSync adds this value to keep its ids distinct
  // between pages.
  const document = crypto.randomUUID()
  let lastId = 0
  const assemble = createAssembly()
  const send = (message: ToMain) => {
    for (const piece of piecesOf(encode(message))) sendText(piece)
  }

  const receive = (piece: string) => {
    // The result is undefined until the last piece of a message has arrived.
    const text = assemble(piece)
    if (text === undefined) return
    const message = decode(text) as ToPage
    if (message[0] === 'event') return deliver(message[1], message[2])
    // The entry is removed before it is settled. An answer whose id is not waiting is ignored.
    const request = waiting.get(message[1])
    waiting.delete(message[1])
    if (message[0] === 'answer') request?.resolve(message[2])
    else request?.reject(new Error(message[2]))
  }
  // Not enumerable, so that a page that lists its globals sees what it would see in Electron.
  Object.defineProperty(window, Symbol.for(RECEIVER), { value: receive })

  const deliver = (channel: string, values: unknown[]) => {
    const event = { sender: ipcRenderer, ports: [] } as unknown as Electron.IpcRendererEvent
    // Listeners added or removed during delivery count from the next event on.
    for (const entry of [...(listeners.get(channel) ?? [])]) {
      // Removed before the call, so a listener that registers itself again with once keeps its new
      // entry.
      if (entry.once) ipcRenderer.removeListener(channel, entry.listener)
      try {
        entry.listener(event, ...(values as never[]))
      } catch (error) {
        // Reported like an uncaught error, so the remaining listeners still run.
        reportError(error)
      }
    }
  }

  const add = (channel: string, listener: Listener, once: boolean): Electron.IpcRenderer => {
    listeners.set(channel, [...(listeners.get(channel) ?? []), { listener, once }])
    return ipcRenderer as unknown as Electron.IpcRenderer
  }

  const remove = (channel: string, listener: Listener): Electron.IpcRenderer => {
    const entries = listeners.get(channel) ?? []
    // If a listener was added twice, the later entry goes first, as in Node's EventEmitter. For an
    // unknown listener the index is -1, and deleting 0 entries keeps the last one from being
    // removed.
    const index = entries.findLastIndex((entry) => entry.listener === listener)
    listeners.set(channel, entries.toSpliced(index, index === -1 ? 0 : 1))
    return ipcRenderer as unknown as Electron.IpcRenderer
  }

  const ipcRenderer = refuseUnknown(
    {
      on: (channel: string, listener: Listener) => add(channel, listener, false),
      addListener: (channel: string, listener: Listener) => add(channel, listener, false),
      once: (channel: string, listener: Listener) => add(channel, listener, true),
      off: remove,
      removeListener: remove,
      removeAllListeners: (channel?: string): Electron.IpcRenderer => {
        if (channel === undefined) listeners.clear()
        else listeners.delete(channel)
        return ipcRenderer as unknown as Electron.IpcRenderer
      },
      listenerCount: (channel: string) => listeners.get(channel)?.length ?? 0,
      /** Pages have no listener limit. */
      setMaxListeners: (): Electron.IpcRenderer => ipcRenderer as unknown as Electron.IpcRenderer,
      send: (channel: string, ...values: unknown[]) => send(['send', channel, values]),
      invoke: (channel: string, ...values: unknown[]) =>
        new Promise<unknown>((resolve, reject) => {
          // If a value cannot be encoded, this throws inside the executor: the promise rejects and
          // no entry is left in waiting.
          send(['invoke', ++lastId, channel, values])
          waiting.set(lastId, { resolve, reject })
        }),
      sendSync: (channel: string, ...values: unknown[]) => {
        const id = `${document}-${++lastId}`
        const message: ToMain = ['sync', id, channel, values]
        // The message goes out twice under one id, here over the bridge and below as the request's
        // body.
        send(message)
        const request = new XMLHttpRequest()
        // The false makes the request synchronous: the page's thread stops in send until the shell
        // has answered.
        request.open('POST', SYNC_ADDRESS + id, false)
        request.send(encode(message))
        return decode(request.responseText)
      },
    } satisfies Partial<Electron.IpcRenderer>,
    'electron.ipcRenderer',
  )
  return ipcRenderer
}
