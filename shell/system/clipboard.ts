/*
 * Serves Electron's clipboard from two X11 selections, CLIPBOARD and, under `selection`, PRIMARY.
 * Both come from one factory and keep no content here, so every read, write or clear is a request
 * to the display. Formats pass through the name table in both directions: a read takes the first
 * name that yields data, a write stores the same bytes under every name.
 */
import { refuseUnknown } from '../missing'
import { runtime } from '../runtime'
import type { SelectionName } from '../x11/selections'

const TEXT = 'text/plain'
const BOOKMARK = 'electron application/bookmark'

/** The X11 names for each format. The first one available is read, and all are offered. */
const NAMES_ON_DISPLAY: Record<string, string[]> = {
  [TEXT]: ['UTF8_STRING', 'text/plain;charset=utf-8', 'text/plain', 'STRING'],
  [BOOKMARK]: ['text/x-moz-url'],
}
/**
 * A format without an entry in the table is its own X11 name, so `text/html` gives
 * `['text/html']`.
 */
const namesOnDisplay = (type: string) => NAMES_ON_DISPLAY[type] ?? [type]

type Value = string | Blob | Electron.ClipboardBookmark

export class ClipboardItem implements Electron.ClipboardItem {
  readonly types: string[]

  /**
   * A value may be ready, pending, or a function. A function runs only when `getType` asks for it,
   * and again on each further call.
   */
  constructor(private readonly items: Record<string, Value | Promise<Blob | string> | (() => Promise<Value>)>) {
    this.types = Object.keys(items)
  }

  async getType(type: string): Promise<never> {
    const item = this.items[type]
    if (item === undefined) throw new Error(`The clipboard item has no ${type}`)
    const value = await (typeof item === 'function' ? item() : item)
    return (typeof value === 'string' ? new Blob([value], { type }) : value) as never
  }
}
refuseUnknown(ClipboardItem.prototype, 'electron.ClipboardItem')

function createClipboard(selection: SelectionName) {
  const types = async () => {
    const offered = await runtime().display.ask('selectionFormats', selection)
    // With `UTF8_STRING`, `text/html` and `TARGETS` on offer, this finds `text/plain`, and the
    // next step adds `text/html`. `TARGETS` is dropped because it has no slash, and aliases of
    // known formats are left out so that none is listed twice.
    const known = Object.keys(NAMES_ON_DISPLAY).filter((type) => namesOnDisplay(type).some((n) => offered.includes(n)))
    const others = offered.filter(
      (name) => name.includes('/') && !Object.values(NAMES_ON_DISPLAY).flat().includes(name),
    )
    return [...known, ...others]
  }
  const readBytes = async (type: string) => {
    for (const name of namesOnDisplay(type)) {
      const data = await runtime().display.ask('readSelection', selection, name)
      if (data) return Buffer.from(data)
    }
    return undefined
  }
  const readValue = async (type: string) => {
    const data = await readBytes(type)
    if (!data) throw new Error(`The clipboard has no ${type}`)
    return type === BOOKMARK ? readBookmark(data) : new Blob([data], { type })
  }
  const write = async (items: Electron.ClipboardItem[]) => {
    const content: Record<string, Uint8Array> = {}
    for (const item of items) {
      for (const type of item.types) {
        const value: Value = await item.getType(type)
        // `getType` wraps strings in a Blob, so what is left here is a bookmark object.
        const data = value instanceof Blob ? Buffer.from(await value.arrayBuffer()) : writeBookmark(value as never)
        // If two items share a type, the later one replaces the earlier.
        for (const name of namesOnDisplay(type)) content[name] = data
      }
    }
    await runtime().display.ask('offerSelection', selection, content)
  }
  return {
    clear: () => runtime().display.askSync('offerSelection', selection, {}),
    has: async (type: string) => (await types()).includes(type),
    read: async () => {
      // Only the list of types is fetched now. The data is read at `getType`, which throws if the
      // format has gone by then.
      const items = (await types()).map((type) => [type, () => readValue(type)] as const)
      return [new ClipboardItem(Object.fromEntries(items))]
    },
    readText: async () => (await readBytes(TEXT))?.toString() ?? '',
    write,
    writeText: (text: string) => write([new ClipboardItem({ [TEXT]: text })]),
  } satisfies Partial<Electron.Clipboard>
}

/** Electron's `clipboard`. */
export const clipboard = refuseUnknown(
  {
    ...createClipboard('CLIPBOARD'),
    selection: refuseUnknown(createClipboard('PRIMARY'), 'electron.clipboard.selection'),
  },
  'electron.clipboard',
)

function readBookmark(data: Buffer): Electron.ClipboardBookmark {
  // UTF-16 text with the URL on the first line and the title on the second; a missing title
  // becomes an empty string.
  const [url = '', title = ''] = data.toString('utf16le').split('\n')
  return { url, title }
}

const writeBookmark = ({ url, title }: Electron.ClipboardBookmark) => Buffer.from(`${url}\n${title}`, 'utf16le')
