import type { EventEmitter } from 'node:events'

/** Asked for by Node and by libraries on any object; they are not part of Electron's interface. */
const COMMON = new Set(['then', 'toJSON', 'domain', 'asymmetricMatch', 'nodeType', 'default', 'prototype', 'inspect'])

/**
 * Lets an object fail on members that neither it nor its prototypes have, with the member's full name. An application that uses
 * more of Electron than the shell offers so says what is missing instead of going on with `undefined`.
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

/** An event that the shell never raises would be waited for in vain, so listening to it fails as well. */
export function refuseUnknownEvents(emitter: EventEmitter, name: string, raised: readonly string[]): void {
  const known = new Set(['newListener', 'removeListener', 'error', ...raised])
  emitter.on('newListener', (event: string | symbol) => {
    if (typeof event === 'string' && !known.has(event))
      throw new Error(`The event '${event}' of ${name} is not part of shell/`)
  })
}
