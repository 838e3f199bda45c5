import type { EventEmitter } from 'node:events'

/** Node and libraries probe these on any object; they are not part of Electron's API. */
const COMMON = new Set(['then', 'toJSON', 'domain', 'asymmetricMatch', 'nodeType', 'default', 'prototype', 'inspect'])

/**
 * Makes an object throw on access to a member it does not have, naming that member. Using an Electron API that the
 * shell lacks then gives a clear error instead of `undefined`.
 */
export function refuseUnknown<T extends object>(object: T, name: string): T {
  const parent = Object.getPrototypeOf(object)
  const guard = new Proxy(parent, {
    get(target, key, receiver) {
      const expected = key in target || typeof key === 'symbol' || key.startsWith('_') || COMMON.has(key)
      if (expected) return Reflect.get(target, key, receiver)
      throw new Error(`${name}.${key} is not part of shell/`)
    },
    getPrototypeOf: () => parent,
  })
  return Object.setPrototypeOf(object, guard)
}

/** A listener for an event that the shell never emits would wait forever, so adding one throws too. */
export function refuseUnknownEvents(emitter: EventEmitter, name: string, raised: readonly string[]): void {
  const known = new Set(['newListener', 'removeListener', 'error', ...raised])
  emitter.on('newListener', (event: string | symbol) => {
    if (typeof event === 'string' && !known.has(event))
      throw new Error(`The event '${event}' of ${name} is not part of shell/`)
  })
}
