/**
 * Pages of one origin for module tests: each has its own events and bridge, all share one storage and its channels.
 * Storage events and broadcast messages arrive at once, and a page's listeners run with that page as the global `window`.
 */
import { vi } from 'vitest'

class SharedStorage {
  private readonly entries = new Map<string, string>()
  readonly pages = new Set<TestPage>()
  readonly channels = new Set<TestChannel>()

  /** One page's view of the storage: its own writes raise events only in the other pages. */
  seenBy(page: TestPage): Storage {
    const { entries } = this
    const change = (key: string, value: string | null) => {
      if ((entries.get(key) ?? null) === value) return
      if (value === null) entries.delete(key)
      else entries.set(key, value)
      for (const other of this.pages) {
        if (other !== page) other.dispatchEvent(Object.assign(new Event('storage'), { key }))
      }
    }
    return {
      get length() {
        return entries.size
      },
      key: (index) => [...entries.keys()][index] ?? null,
      getItem: (key) => entries.get(key) ?? null,
      setItem: (key, value) => change(key, String(value)),
      removeItem: (key) => change(key, null),
      clear: () => entries.clear(),
    }
  }
}

let shared = new SharedStorage()

const timerCancels: (() => void)[] = []

/** As in a browser, a page's timers end with the page. Otherwise they would fire in a later test, or with no `window`. */
export function cancelPageTimers(): void {
  for (const cancel of timerCancels.splice(0)) cancel()
}

export class TestPage extends EventTarget {
  readonly localStorage = shared.seenBy(this)
  /** The events raised in the page, except storage events. */
  readonly raised: [name: string, detail?: unknown][] = []

  constructor(readonly bridge: Record<string, unknown> = {}) {
    super()
    Object.assign(this, bridge)
    shared.pages.add(this)
  }

  /**
   * Runs a script in this page. Only its synchronous part sees the page; after an await it continues in the test's own
   * page.
   */
  run<Result>(script: () => Result): Result {
    const before = globalThis.window
    globalThis.window = this as unknown as typeof globalThis.window
    try {
      return script()
    } finally {
      globalThis.window = before
    }
  }

  setTimeout(action: () => void, delay?: number) {
    const timer = setTimeout(() => this.run(action), delay)
    // Bound now, because the test may switch between fake and real timers before it ends.
    timerCancels.push(clearTimeout.bind(null, timer))
    return timer
  }

  setInterval(action: () => void, delay?: number) {
    const timer = setInterval(() => this.run(action), delay)
    timerCancels.push(clearInterval.bind(null, timer))
    return timer
  }

  override dispatchEvent(event: Event): boolean {
    if (event instanceof CustomEvent && event.detail !== null) this.raised.push([event.type, event.detail])
    else if (event.type !== 'storage') this.raised.push([event.type])
    return this.run(() => super.dispatchEvent(event))
  }
}

class TestChannel extends EventTarget {
  private readonly page = globalThis.window as unknown as TestPage

  constructor(readonly name: string) {
    super()
    shared.channels.add(this)
  }

  postMessage(data: unknown): void {
    for (const channel of shared.channels) {
      if (channel !== this && channel.name === this.name) channel.receive(data)
    }
  }

  receive(data: unknown): void {
    this.page.run(() => this.dispatchEvent(new MessageEvent('message', { data })))
  }

  close(): void {
    shared.channels.delete(this)
  }
}

/** Starts an empty origin with the test's own page. `vi.unstubAllGlobals` removes it. */
export function openTestPage(bridge?: Record<string, unknown>): TestPage {
  shared = new SharedStorage()
  const page = new TestPage(bridge)
  vi.stubGlobal('window', page)
  vi.stubGlobal('BroadcastChannel', TestChannel)
  vi.stubGlobal('navigator', { ...globalThis.navigator, onLine: true })
  return page
}
