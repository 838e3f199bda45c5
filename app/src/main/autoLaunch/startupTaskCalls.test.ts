/** Makes real native calls, to stand-in objects with the memory layout that the code assumes for the Windows Runtime. */
import koffi from 'koffi'
import { beforeEach, expect, it, vi } from 'vitest'
import { switchStartupTask } from './startupTaskCalls'

const NOT_FOUND = 0x80070490 | 0
const CHANGED_MODE = 0x80010106 | 0
const [DISABLED, DISABLED_BY_USER, ENABLED] = [0, 1, 2]

type Method = (...args: bigint[]) => number
let taskState = DISABLED

const give = (place: bigint | undefined, value: unknown, type = 'void *') => {
  koffi.encode(place, type, value)
  return 0
}

// All objects share one table of functions, which passes each call on to the object's own method.
const objects = new Map<bigint, Record<number, Method>>()
const methodType = koffi.pointer(koffi.proto('int32', ['void *', 'void *', 'void *']))
const table = koffi.alloc('void *', 9)
for (let place = 0; place < 9; place++) {
  const passOn: Method = (self, ...args) => objects.get(self)?.[place]?.(self, ...args) ?? -1
  koffi.encode(table, place * koffi.sizeof('void *'), 'void *', koffi.register(passOn, methodType))
}

function createObject(methods: Record<number, Method>): bigint {
  const object = koffi.alloc('void *', 1)
  give(object, table)
  objects.set(object, { 2: (self) => Number(objects.delete(self)), ...methods })
  return object
}

/** The operation is still running at the first poll. */
function createOperation(getResults: Method): bigint {
  let polls = 0
  const status: Method = (_self, result) => give(result, polls++ ? 1 : 0, 'int32')
  return createObject({
    0: (_self, _id, result) => give(result, createObject({ 7: status })),
    8: (self, result) => (polls > 1 ? getResults(self, result) : -1),
  })
}

const createTask = () =>
  createObject({
    6: (_self, operation) => {
      if (taskState === DISABLED) taskState = ENABLED
      return give(
        operation,
        createOperation((_operation, result) => give(result, taskState, 'int32')),
      )
    },
    7: () => {
      taskState = DISABLED
      return 0
    },
    8: (_self, result) => give(result, taskState, 'int32'),
  })

const strings = new Map<bigint, string>()
const combase: Record<string, (...args: never[]) => unknown> = {
  RoInitialize: () => CHANGED_MODE,
  WindowsCreateString(text: string, _length: number, result: bigint[]) {
    result[0] = BigInt(strings.size + 1)
    strings.set(result[0], text)
  },
  WindowsDeleteString: (string: bigint) => strings.delete(string),
  RoGetActivationFactory(name: bigint, id: Buffer, result: bigint[]) {
    const isKnown = strings.get(name) === 'Windows.ApplicationModel.StartupTask'
    if (!isKnown || !id.toString('hex').startsWith('bd605bee48a1a741b26e')) return NOT_FOUND
    result[0] = createObject({
      7: (_self, taskId, operation) => {
        const exists = strings.get(taskId) === 'Startup'
        return give(
          operation,
          createOperation((_operation, task) => (exists ? give(task, createTask()) : NOT_FOUND)),
        )
      },
    })
  },
}

vi.mock('koffi', async (original) => {
  const { default: real } = await original<{ default: typeof koffi }>()
  const func = (declaration: string) => combase[/(\w+)\(/.exec(declaration)?.[1] ?? '']
  return { default: { ...real, load: () => ({ func }) } }
})

beforeEach(() => objects.clear())

it.each([
  [DISABLED, true, ENABLED],
  [ENABLED, false, DISABLED],
  [DISABLED_BY_USER, true, DISABLED_BY_USER],
])('switches a task in state %i to %s, and releases everything but the class', async (state, wanted, expected) => {
  taskState = state
  expect(await switchStartupTask('Startup', wanted)).toBe(expected)
  expect([objects.size, strings.size]).toEqual([1, 0])
})

it('fails for a task that the package does not declare', async () => {
  await expect(switchStartupTask('Other', true)).rejects.toThrow('HRESULT 0x80070490')
  expect(objects.size).toBe(1)
})
