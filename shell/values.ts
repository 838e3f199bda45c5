import { DevalueError, defaultStringifyOperations, parse, stringify } from 'devalue'

/**
 * Serialises values between a page and the main process, like Electron's structured clone: binary data, dates, maps,
 * `undefined` and non-JSON numbers keep their type, objects lose their class, and functions are rejected.
 */
export function encode(value: unknown): string {
  try {
    return stringify(value, { Error: describeError }, { operations: { shapeOf, viewInfo } })
  } catch (error) {
    if (error instanceof DevalueError)
      throw new Error(`An object could not be cloned. (${error.message} at ${error.path})`)
    throw error
  }
}

export function decode(text: string): unknown {
  return parse(text, { Error: restoreError })
}

function describeError(value: unknown): unknown {
  return value instanceof Error && { name: value.name, message: value.message, stack: value.stack }
}

function restoreError({ name, message, stack }: { name: string; message: string; stack?: string }): Error {
  return Object.assign(new Error(message), { name, stack })
}

function shapeOf(value: object): ReturnType<typeof defaultStringifyOperations.shapeOf> {
  return { kind: 'plain', keys: Object.keys(value) }
}

/** A view may cover only a few bytes of a large buffer; only those are sent. */
function viewInfo(view: ArrayBufferView): ReturnType<typeof defaultStringifyOperations.viewInfo> {
  const whole = view.byteLength === view.buffer.byteLength
  return defaultStringifyOperations.viewInfo((whole || view instanceof DataView ? view : copyOf(view)) as never)
}

function copyOf(view: ArrayBufferView): ArrayBufferView {
  return (view as Uint8Array).slice()
}
