import { mkdirSync, readdirSync, readFileSync, renameSync, statSync } from 'node:fs'
import path from 'node:path'
import { isJsonObject } from '../../shared/appData'
import { errorCode } from '../../shared/errors'
import { retryWhileLocked } from './retryWhileLocked'
import { removeUnfinishedWrites, writeFileAtomically } from './writeFileAtomically'

export type JsonObject = { [key: string]: unknown }

/** A JSON file of named values. Dots in a key address nested objects: "localMode.networkLockEnabled". */
export interface JsonStore {
  get(key: string): unknown
  /** Returns the stored value if it has the fallback's type, otherwise the fallback. */
  get<Value extends string | number | boolean | unknown[] | JsonObject>(key: string, fallback: Value): Value
  has(key: string): boolean
  set(key: string, value: unknown): void
  delete(key: string): void
  readAll(): JsonObject
  replaceAll(content: JsonObject): void
  /** Values that were stored until this time may be missing, because the file was damaged now or earlier. Otherwise 0. */
  lostUntil(): number
}

/**
 * Reads the file on first use, then serves it from memory. Every change is on disk when the call returns; if the write
 * fails, the call throws and the old value stays. While the file is unreadable, every call retries and throws: its
 * content is unknown, not empty.
 */
export function createJsonStore(
  getFile: () => string,
  writeFile: (file: string, content: string) => void = writeFileAtomically,
): JsonStore {
  let content: JsonObject | undefined
  let isDamaged = false
  let hasReadFailed = false

  function load(): JsonObject {
    if (content) return content
    const file = getFile()
    const parsed = parseObject(readText(file))
    isDamaged = !parsed
    if (isDamaged) console.error(`${file} holds no JSON object. Starting without its values; the file is kept.`)
    content = parsed ?? {}
    removeUnfinishedWrites(file)
    return content
  }

  function readText(file: string): string {
    const read = () => readFileSync(file, 'utf8')
    try {
      // Retrying blocks the process, so only the first read retries.
      return hasReadFailed ? read() : retryWhileLocked(read)
    } catch (error) {
      if (errorCode(error) === 'ENOENT') return '{}'
      if (!hasReadFailed) console.error(`Cannot read ${file}. Nothing is written to it until a read succeeds.`, error)
      hasReadFailed = true
      throw error
    }
  }

  function save(next: JsonObject): void {
    const file = getFile()
    const text = JSON.stringify(next, null, 2)
    mkdirSync(path.dirname(file), { recursive: true })
    if (isDamaged) {
      const keptAs = `${file}.damaged-${new Date().toISOString().replaceAll(':', '-')}`
      renameSync(file, keptAs)
      isDamaged = false
      console.warn(`Kept the unreadable file as ${keptAs}`)
    }
    writeFile(file, text)
    // Parse the written text, so that memory matches the file and shares no objects with the caller.
    content = JSON.parse(text)
  }

  return {
    get: (key: string, fallback?: unknown) => {
      const value = valueAt(load(), key.split('.'))
      return structuredClone(fallback === undefined || isSameKind(value, fallback) ? value : fallback) as never
    },
    has: (key) => valueAt(load(), key.split('.')) !== undefined,
    set: (key, value) => save(withValue(load(), key.split('.'), value)),
    delete: (key) => {
      if (valueAt(load(), key.split('.')) !== undefined) save(withValue(load(), key.split('.'), undefined))
    },
    readAll: () => structuredClone(load()),
    replaceAll: (next) => {
      load()
      save(next)
    },
    lostUntil() {
      load()
      const { dir, base } = path.parse(getFile())
      const damaged = readdirSync(dir).filter(
        (name) => name.startsWith(`${base}.damaged-`) || (isDamaged && name === base),
      )
      return Math.max(0, ...damaged.map((name) => statSync(path.join(dir, name)).mtimeMs))
    },
  }
}

/** Returns undefined when the text is not a JSON object. */
export function parseObject(text: string): JsonObject | undefined {
  try {
    const parsed: unknown = JSON.parse(text)
    return isJsonObject(parsed) ? parsed : undefined
  } catch {
    return undefined
  }
}

const isSameKind = (value: unknown, other: unknown) =>
  typeof value === typeof other &&
  isJsonObject(value) === isJsonObject(other) &&
  Array.isArray(value) === Array.isArray(other)

export function valueAt(content: JsonObject, names: string[]): unknown {
  let value: unknown = content
  for (const name of names) {
    // Own properties only, so that "constructor" and "__proto__" behave like any other key.
    if (!isJsonObject(value) || !Object.hasOwn(value, name)) return undefined
    value = value[name]
  }
  return value
}

/** Returns a copy with the value set. Setting `undefined` drops the key when the copy is serialised. */
export function withValue(content: JsonObject, [name = '', ...rest]: string[], value: unknown): JsonObject {
  const current = Object.hasOwn(content, name) ? content[name] : undefined
  // A computed key in an object literal creates an own property even for "__proto__"; an assignment would not.
  return { ...content, [name]: rest.length ? withValue(isJsonObject(current) ? current : {}, rest, value) : value }
}
