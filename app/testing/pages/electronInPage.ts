/**
 * What the bridge script gets for `require('electron')` in a page test. Every call is a blocking request that the test
 * intercepts, so calls reach the main process's stand-in in the order in which the page made them.
 */
import { decode, encode } from '../../../shell/values'

export type Call = { kind: 'invoke' | 'send' | 'sendSync'; name: string; args: unknown[]; id?: string }
type Reply = { id: string; value?: unknown; error?: string }
export type Delivery = Reply | { name: string; args: unknown[] }

type Listener = (event: object, ...args: unknown[]) => void

/**
 * Keyed by channel name. Each value is a Set, so a function registered twice on one channel is
 * called once per message.
 */
const listeners = new Map<string, Set<Listener>>()
/**
 * Calls still waiting for their reply, by request id. Only `invoke` adds entries, and the first
 * reply with the id removes its entry.
 */
const pending = new Map<string, (reply: Reply) => void>()

/**
 * The `false` makes the request synchronous: the page's script stands still until the response is
 * there, which is how `sendSync` can return a value without a promise.
 */
function post(call: Call): unknown {
  const request = new XMLHttpRequest()
  request.open('POST', '/main-process', false)
  request.send(encode(call))
  return decode(request.responseText)
}

export const ipcRenderer = {
  send: (name: string, ...args: unknown[]) => void post({ kind: 'send', name, args }),
  sendSync: (name: string, ...args: unknown[]) => post({ kind: 'sendSync', name, args }),
  invoke: (name: string, ...args: unknown[]) =>
    new Promise((resolve, reject) => {
      const id = crypto.randomUUID()
      // Registered before the request goes out, so a reply always finds its entry. An empty error
      // text still rejects, since only `undefined` counts as success.
      pending.set(id, ({ value, error }) =>
        error === undefined ? resolve(value) : reject(new Error(`Error invoking remote method '${name}': ${error}`)),
      )
      post({ kind: 'invoke', name, args, id })
    }),
  // Stores a new Set instead of adding to the old one, so a listener that is added during a
  // delivery first hears the next message.
  on: (name: string, listener: Listener) => void listeners.set(name, new Set(listeners.get(name)).add(listener)),
  off: (name: string, listener: Listener) => void listeners.get(name)?.delete(listener),
  setMaxListeners() {},
}

export const contextBridge = {
  exposeInMainWorld: (name: string, api: unknown) => void Object.assign(window, { [name]: api }),
  executeInMainWorld: ({ func, args }: { func: (...args: unknown[]) => unknown; args: unknown[] }) => func(...args),
}

/**
 * The path is made from the name alone, so two files with the same name get the same path.
 */
export const webUtils = { getPathForFile: (file: File) => `/files/${file.name}` }

Object.assign(window, {
  receiveFromMainProcess(text: string) {
    const delivery = decode(text) as Delivery
    // Only replies carry an `id`. A reply whose id is unknown, or a message nobody listens to, is
    // dropped silently.
    if ('id' in delivery) {
      pending.get(delivery.id)?.(delivery)
      pending.delete(delivery.id)
    } else for (const listener of listeners.get(delivery.name) ?? []) listener({}, ...delivery.args)
  },
})
