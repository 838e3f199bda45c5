/** The kinds of bridge members, each made from a channel's name and typed by the channel tables. */
import { contextBridge, ipcRenderer } from 'electron'
import type { CallOf, Messages, Requests, SyncRequests, WindowMessages } from '../shared/channels'

type Args<Entry> = Parameters<CallOf<Entry>>
type Answer<Entry> = ReturnType<CallOf<Entry>>

export function ask<Name extends keyof Requests>(
  name: Name,
  ...args: Args<Requests[Name]>
): Promise<Answer<Requests[Name]>> {
  return ipcRenderer.invoke(name, ...args)
}

export function tell<Name extends keyof Messages>(name: Name, ...args: Args<Messages[Name]>): void {
  ipcRenderer.send(name, ...args)
}

export function askSync<Name extends keyof SyncRequests>(
  name: Name,
  ...args: Args<SyncRequests[Name]>
): Answer<SyncRequests[Name]> {
  return ipcRenderer.sendSync(name, ...args)
}

export const request =
  <Name extends keyof Requests>(name: Name) =>
  (...args: Args<Requests[Name]>) =>
    ask(name, ...args)

export const message =
  <Name extends keyof Messages>(name: Name) =>
  (...args: Args<Messages[Name]>) =>
    tell(name, ...args)

type Unsubscribe = () => void

interface Subscription {
  name: keyof WindowMessages
  callback: unknown
  end: Unsubscribe
}

const subscriptions = new Set<Subscription>()

function subscribe<Name extends keyof WindowMessages>(
  name: Name,
  callback: unknown,
  deliver: (...args: WindowMessages[Name]) => void,
): Unsubscribe {
  const listener = (_event: unknown, ...args: unknown[]) => deliver(...(args as WindowMessages[Name]))
  const subscription: Subscription = {
    name,
    callback,
    end() {
      ipcRenderer.off(name, listener)
      subscriptions.delete(subscription)
    },
  }
  ipcRenderer.on(name, listener)
  subscriptions.add(subscription)
  return subscription.end
}

/** The callback gets the message's arguments. */
export const subscription =
  <Name extends keyof WindowMessages>(name: Name) =>
  (callback: (...args: WindowMessages[Name]) => void) =>
    subscribe(name, callback, (...args) => callback(...args))

/** The callback gets an empty event record before the message's arguments. */
export const eventSubscription =
  <Name extends keyof WindowMessages>(name: Name) =>
  (callback: (event: object, ...args: WindowMessages[Name]) => void) =>
    subscribe(name, callback, (...args) => callback({}, ...args))

/** The callback gets nothing, whatever the message carries. */
export const signal = (name: keyof WindowMessages) => (callback: () => void) =>
  subscribe(name, callback, () => callback())

/** A page that subscribes again takes the place of its earlier self, so that it never hears a message twice. */
export function singleSubscription<Callback>(subscribe: (callback: Callback) => Unsubscribe) {
  let endCurrent: Unsubscribe | undefined
  return (callback: Callback): Unsubscribe => {
    endCurrent?.()
    endCurrent = subscribe(callback)
    return endCurrent
  }
}

/** A page subscribes in many places at once; the limit still shows a subscription that is made over and over. */
export function raiseListenerLimit(): void {
  ipcRenderer.setMaxListeners(50)
}

/** Ends the subscriptions made with this callback. A missing callback ends none, least of all those of others. */
export function unsubscribe(name: string, callback: unknown): void {
  if (typeof callback !== 'function') return
  for (const subscription of subscriptions) {
    if (subscription.name === name && isSameFunction(subscription.callback, callback)) subscription.end()
  }
}

// With every call a page's function arrives as a new stand-in. Back in the page's world both are the function itself.
const isSameFunction = (one: unknown, other: unknown): boolean =>
  one === other || contextBridge.executeInMainWorld({ func: (a, b) => a === b, args: [one, other] })
