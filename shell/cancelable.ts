import type { EventEmitter } from 'node:events'

/** Raises an event that a listener can stop with `preventDefault()`, and answers whether one did. */
export function raiseCancelable(
  emitter: EventEmitter,
  name: string,
  properties: object = {},
  ...values: unknown[]
): boolean {
  const event = {
    ...properties,
    defaultPrevented: false,
    preventDefault() {
      event.defaultPrevented = true
    },
  }
  emitter.emit(name, event, ...values)
  return event.defaultPrevented
}
