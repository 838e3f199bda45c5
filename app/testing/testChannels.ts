/**
 * Takes the place of `main/messaging/channels` in a test that mocks it with this module. Requests reach their handlers as if
 * their sender had been checked, and what windows are sent is kept.
 */
import { EventEmitter } from 'node:events'
import type { CallOf, Messages, Requests, WindowName } from '../src/shared/channels'

type Handler = (event: object, ...args: unknown[]) => unknown

const handlers = new Map<string, Handler>()

export const answer = (name: string, handler: Handler) => handlers.set(name, handler)
export const listen = answer

/** The page that asks, with what it was sent. */
export const sender = Object.assign(new EventEmitter(), { sent: [] as unknown[][] })

/** Asks or tells as a page does. */
export function ask<Name extends keyof (Requests & Messages)>(
  name: Name,
  ...args: Parameters<CallOf<(Requests & Messages)[Name]>>
) {
  const handler = handlers.get(name)
  if (!handler) throw new Error(`Nobody answers ${name}`)
  return handler({ sender }, ...args) as ReturnType<CallOf<(Requests & Messages)[Name]>>
}

/** What windows were sent, with the names of these windows. */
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
