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
