import { EventEmitter } from 'node:events'

/** Makes every later call throw as in Electron, except those that check for destruction or manage listeners. */
export function markDestroyed(object: EventEmitter): void {
  const parent = Object.getPrototypeOf(object)
  const guard = new Proxy(parent, {
    get(target, key, receiver) {
      const harmless =
        typeof key === 'symbol' || key === 'isDestroyed' || key === 'constructor' || key in EventEmitter.prototype
      if (harmless) return Reflect.get(target, key, receiver)
      throw new TypeError('Object has been destroyed')
    },
    getPrototypeOf: () => parent,
  })
  Object.setPrototypeOf(object, guard)
}
