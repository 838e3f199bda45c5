import type { EventEmitter } from 'node:events'

/** Emits an event that listeners can cancel with `preventDefault()`. Returns whether one did. */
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
