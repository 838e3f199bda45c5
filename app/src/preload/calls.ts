/** Factories for the bridge's members, each built from a channel name and typed by the channel tables. */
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

export type Callback = (...args: never) => void
type Unsubscribe = () => void

interface Subscription {
  name: keyof WindowMessages
  callback: Callback
  end: Unsubscribe
}

const subscriptions = new Set<Subscription>()

function subscribe<Name extends keyof WindowMessages>(
  name: Name,
  callback: Callback,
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

/** The callback gets no arguments, whatever the message carries. */
export const signal = (name: keyof WindowMessages) => (callback: () => void) =>
  subscribe(name, callback, () => callback())

/** A new subscription replaces the previous one, so that the page never receives a message twice. */
export function singleSubscription<Listener>(subscribe: (callback: Listener) => Unsubscribe) {
  let endCurrent: Unsubscribe | undefined
  return (callback: Listener): Unsubscribe => {
    endCurrent?.()
    endCurrent = subscribe(callback)
    return endCurrent
  }
}

/** A page legitimately subscribes in many places. A finite limit still reveals leaked subscriptions. */
export function raiseListenerLimit(): void {
  ipcRenderer.setMaxListeners(50)
}

/** Removes the subscriptions made with this callback. Does nothing if the callback is missing. */
export function unsubscribe(name: keyof WindowMessages, callback?: Callback): void {
  if (typeof callback !== 'function') return
  for (const subscription of subscriptions) {
    if (subscription.name === name && isSameFunction(subscription.callback, callback)) subscription.end()
  }
}

// The context bridge wraps a page's function in a new proxy on every call, so compare them in the page's world.
const isSameFunction = (one: Callback, other: Callback): boolean =>
  one === other || contextBridge.executeInMainWorld({ func: (a, b) => a === b, args: [one, other] })
