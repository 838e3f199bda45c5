/**
 * A mock for `main/messaging/channels`. Requests reach their handlers without the sender check, and messages to windows
 * are recorded.
 */
import { EventEmitter } from 'node:events'
import type { CallOf, Messages, Requests, SyncRequests, WindowName } from '../src/shared/channels'

type Calls = Requests & Messages & SyncRequests
type Handler = (event: object, ...args: unknown[]) => unknown

const handlers = new Map<string, Handler>()

export const answer = (name: string, handler: Handler) => handlers.set(name, handler)
export const listen = answer
export const answerSync = answer

/** The requesting page, with the messages it received. */
export const sender = Object.assign(new EventEmitter(), { sent: [] as unknown[][] })

/** Sends a request or message as a page would. */
export function ask<Name extends keyof Calls>(name: Name, ...args: Parameters<CallOf<Calls[Name]>>) {
  const handler = handlers.get(name)
  if (!handler) throw new Error(`Nobody answers ${name}`)
  return handler({ sender }, ...args) as ReturnType<CallOf<Calls[Name]>>
}

/** The messages sent to windows, with the names of those windows. */
export const sent: [windows: readonly WindowName[], ...message: unknown[]][] = []
export const sendToWindows = (windows: readonly WindowName[], ...message: unknown[]) => {
  sent.push([windows, ...message])
}

export interface TestWindow {
  sent: unknown[][]
}
export const sendToWindow = (window: TestWindow | undefined, ...message: unknown[]) => {
  window?.sent.push(message)
}
export const sendToPage = sendToWindow
