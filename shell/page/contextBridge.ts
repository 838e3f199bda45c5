/**
 * The preload and the page share one JavaScript world here, so isolation is emulated: values are copied by the rules of
 * Electron's context bridge, and neither side can mutate the other's objects.
 */
export const contextBridge = {
  exposeInMainWorld(name: string, api: unknown): void {
    if (name in window) throw new Error('Cannot bind an API on top of an existing property on the window object')
    const value = freezeDeep(copyAcross(api, new Map()))
    Object.defineProperty(window, name, { value, enumerable: true })
  },
  executeInMainWorld: ({ func, args = [] }: Electron.ExecutionScript): unknown =>
    copyAcross(func(...args.map((value) => copyAcross(value, new Map()))), new Map()),
} satisfies Partial<Electron.ContextBridge>

type AnyFunction = (...values: unknown[]) => unknown
type Copies = Map<unknown, unknown>

const DEPTH_LIMIT = 1000
/** A function passed back over the bridge is unwrapped to the original. */
const originals = new WeakMap<AnyFunction, AnyFunction>()

function copyAcross(value: unknown, copies: Copies, depth = 0): unknown {
  if (depth > DEPTH_LIMIT) throw new TypeError('Electron contextBridge recursion depth exceeded.')
  if (typeof value === 'symbol') throw new TypeError('An object could not be cloned.')
  if (typeof value === 'function') return originals.get(value as AnyFunction) ?? proxyOf(value as AnyFunction, copies)
  if (typeof value !== 'object' || value === null) return value
  if (copies.has(value)) return copies.get(value)
  if (value instanceof Promise) return copyOfPromise(value)
  if (value instanceof Error) return new Error(value.message)
  if (value instanceof Blob || value instanceof Element) return value
  if (!Array.isArray(value) && Object.prototype.toString.call(value) !== '[object Object]')
    return structuredClone(value)

  const copy: Record<string, unknown> = Array.isArray(value) ? ([] as never) : {}
  copies.set(value, copy)
  for (const [key, member] of Object.entries(value)) copy[key] = copyAcross(member, copies, depth + 1)
  return copy
}

function copyOfPromise(promise: Promise<unknown>): Promise<unknown> {
  return promise.then(
    (value) => copyAcross(value, new Map()),
    (error) => Promise.reject(copyAcross(error, new Map())),
  )
}

/** Electron creates a new wrapper each time a function crosses, so callbacks cannot be compared by identity. */
function proxyOf(target: AnyFunction, copies: Copies): AnyFunction {
  const known = copies.get(target)
  if (known) return known as AnyFunction
  const proxy = (...values: unknown[]) => {
    const passed: Copies = new Map()
    try {
      return copyAcross(target(...values.map((value) => copyAcross(value, passed))), new Map())
    } catch (error) {
      throw copyAcross(error, new Map())
    }
  }
  copies.set(target, proxy)
  originals.set(proxy, target)
  return proxy
}

function freezeDeep(value: unknown): unknown {
  if (typeof value !== 'object' || value === null || Object.isFrozen(value)) return value
  // Typed arrays cannot be frozen.
  if (ArrayBuffer.isView(value)) return value
  Object.freeze(value)
  for (const member of Object.values(value)) freezeDeep(member)
  return value
}
