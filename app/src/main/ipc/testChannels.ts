/**
 * Takes the place of `channels` in tests: `vi.mock('./channels', () => import('./testChannels'))`. Requests reach their handlers
 * as if their sender had been checked, and windows keep what they are sent.
 */
import type { CallOf, Messages, Requests } from '../../shared/channels'

type Handler = (event: object, ...args: unknown[]) => unknown

const handlers = new Map<string, Handler>()

export const answer = (name: string, handler: Handler) => handlers.set(name, handler)
export const listen = answer

/** Asks or tells as a page does; `sender` is that page. */
export function askAs<Name extends keyof (Requests & Messages)>(
  sender: object | undefined,
  name: Name,
  ...args: Parameters<CallOf<(Requests & Messages)[Name]>>
) {
  const handler = handlers.get(name)
  if (!handler) throw new Error(`Nobody answers ${name}`)
  return handler({ sender }, ...args) as ReturnType<CallOf<(Requests & Messages)[Name]>>
}

export const ask = <Name extends keyof (Requests & Messages)>(
  name: Name,
  ...args: Parameters<CallOf<(Requests & Messages)[Name]>>
) => askAs(undefined, name, ...args)

export interface TestWindow {
  sent: unknown[][]
}

export const sendToWindow = (window: TestWindow | undefined, ...message: unknown[]) => {
  window?.sent.push(message)
}
