/**
 * Minimal Windows Runtime bindings: a class's static interface, method calls and asynchronous results.
 *
 * An object points to a table of functions, and a method is an index into that table. The first six are the same for
 * all objects.
 */
import { wait } from '../../utils/wait'

export type RuntimeObject = bigint

const MULTI_THREADED = 1
const UNKNOWN = { queryInterface: 0, release: 2 }
const ASYNC_INFO = { id: '00000036-0000-0000-c000-000000000046', status: 7 }
const ASYNC_OPERATION = { results: 8 }
const STATUS_STARTED = 0
const POLL_MS = 25

export async function loadWindowsRuntime() {
  const { default: koffi } = await import('koffi')
  const combase = koffi.load('combase.dll')
  const roInitialize = combase.func('int32 RoInitialize(int32 apartment)')
  const getFactory = combase.func('int32 RoGetActivationFactory(void *name, void *id, _Out_ void **factory)')
  const createString = combase.func('int32 WindowsCreateString(str16 text, uint32 length, _Out_ void **string)')
  const deleteString = combase.func('int32 WindowsDeleteString(void *string)')
  const resultTypes = { object: koffi.out('void **'), integer: koffi.out('int32 *') }

  function invoke(object: RuntimeObject, method: number, args: unknown[], result?: keyof typeof resultTypes): number {
    const table = koffi.decode(object, 'void *')
    const address = koffi.decode(table, method * koffi.sizeof('void *'), 'void *')
    const parameters = [object, ...args].map((_, i) => (result && i === args.length ? resultTypes[result] : 'void *'))
    return koffi.call(address, koffi.proto('int32', parameters), object, ...args)
  }

  /** Each call returns a status code and passes its result through the last parameter. */
  function receive<Result>(call: (result: unknown[]) => number): Result {
    const result = [null]
    check(call(result))
    return result[0] as Result
  }

  const getObject = (object: RuntimeObject, method: number, ...args: unknown[]) =>
    receive<RuntimeObject>((result) => invoke(object, method, [...args, result], 'object'))
  const getInteger = (object: RuntimeObject, method: number) =>
    receive<number>((result) => invoke(object, method, [result], 'integer'))
  const release = (object: RuntimeObject) => void invoke(object, UNKNOWN.release, [])

  function withString<Result>(text: string, use: (string: unknown) => Result): Result {
    const string = receive((result) => createString(text, text.length, result))
    try {
      return use(string)
    } finally {
      deleteString(string)
    }
  }

  /** Waits for an asynchronous operation and releases it. Reading the result of a failed one throws its error. */
  async function finish<Result>(operation: RuntimeObject, read: (object: RuntimeObject, method: number) => Result) {
    const info = getObject(operation, UNKNOWN.queryInterface, interfaceId(ASYNC_INFO.id))
    try {
      while (getInteger(info, ASYNC_INFO.status) === STATUS_STARTED) await wait(POLL_MS)
      return read(operation, ASYNC_OPERATION.results)
    } finally {
      release(info)
      release(operation)
    }
  }

  // Fails when the thread is already in another apartment, where the calls work too.
  roInitialize(MULTI_THREADED)

  return {
    getStatics: (className: string, id: string) =>
      withString(className, (name) => receive<RuntimeObject>((result) => getFactory(name, interfaceId(id), result))),
    call: (object: RuntimeObject, method: number) => check(invoke(object, method, [])),
    getObject,
    getInteger,
    withString,
    finish,
    release,
  }
}

function check(status: number): void {
  if (status < 0) throw new Error(`HRESULT 0x${(status >>> 0).toString(16)}`)
}

/** In memory, the first three groups of an id are little-endian numbers. */
function interfaceId(id: string): Buffer {
  const groups = id.split('-').map((group) => Buffer.from(group, 'hex'))
  return Buffer.concat(groups.map((group, i) => (i < 3 ? group.reverse() : group)))
}
