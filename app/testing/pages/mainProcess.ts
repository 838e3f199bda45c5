/** A stand-in for the main process: tests replace its answers, read what pages sent it and send messages to them. */
import type { AppDataSnapshot } from '../../src/shared/appData'
import {
  type CallOf,
  messages,
  requests,
  syncRequests,
  type WindowMessages,
  type WindowName,
} from '../../src/shared/channels'
import type { HistoryEntry } from '../../src/shared/historyEntry'
import type { StoredAuthSession } from '../../src/shared/signIn'

const channels = { ...requests, ...messages, ...syncRequests }

type Channels = typeof channels
type Args<Name extends keyof Channels> = Parameters<CallOf<Channels[Name]>>
type Answer<Name extends keyof Channels> = ReturnType<CallOf<Channels[Name]>>
export type Handlers = { [Name in keyof Channels]: (...args: Args<Name>) => Answer<Name> | Promise<Answer<Name>> }

type Deliver = (name: string, args: unknown[]) => Promise<void>

export type MainProcess = ReturnType<typeof createMainProcess>

export function createMainProcess() {
  const handlers = new Map<string, (...args: never[]) => unknown>()
  const calls: { name: string; args: unknown[] }[] = []
  const windows = new Set<Deliver>()

  return {
    /** The main settings, by full key. */
    store: new Map<string, unknown>(),
    /** The credential store. */
    secrets: { openAiKey: '', geminiKey: '', session: null as StoredAuthSession | null },
    /** By account id, oldest entry first. */
    histories: new Map<string, HistoryEntry[]>(),
    /** The data keys of encrypted sync, by account id. */
    syncKeys: new Map<string, string>(),
    /** By account id. */
    dataFiles: new Map<string, AppDataSnapshot>(),
    /** Saved audio, by the timestamp of its history entry. */
    recordings: new Map<number, Uint8Array>(),

    /** Handles a request or message from now on. What the handler throws reaches the page as a rejection. */
    answer<Name extends keyof Channels>(name: Name, handler: Handlers[Name]): void {
      handlers.set(name, handler)
    },

    /** The arguments of every call on this channel so far. */
    received: <Name extends keyof Channels>(name: Name) =>
      calls.filter((call) => call.name === name).map((call) => call.args as Args<Name>),

    /** Sends to every open window. */
    async send<Name extends keyof WindowMessages>(name: Name, ...args: WindowMessages[Name]): Promise<void> {
      await Promise.all([...windows].map((deliver) => deliver(name, args)))
    },

    /** For the bridge. Returns a function that detaches the window. */
    attach(deliver: Deliver) {
      windows.add(deliver)
      return () => void windows.delete(deliver)
    },

    /** For the bridge. Like the real main process, it refuses windows that may not use the channel. */
    async receive(window: WindowName, name: string, args: unknown[]): Promise<unknown> {
      const allowed = channels[name as keyof Channels].windows
      if (allowed.length && !allowed.includes(window)) throw new Error(`The ${window} window may not use '${name}'`)
      calls.push({ name, args })
      const handler = handlers.get(name)
      if (!handler && !(name in messages)) throw new Error(`No handler registered for '${name}'`)
      return handler?.(...(args as never[]))
    },
  }
}
