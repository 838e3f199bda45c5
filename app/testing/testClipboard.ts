/** The clipboard of the Electron stand-in. `clipboardContents` holds its contents, one string per format. */
export const clipboardContents = new Map<string, string>()

/** Set by a test to simulate another program that keeps overwriting or locking the clipboard. */
export const clipboardFaults: { written?: string; read?: Error } = {}

export function resetClipboard(): void {
  clipboardContents.clear()
  delete clipboardFaults.written
  delete clipboardFaults.read
}

export class ClipboardItem {
  constructor(private readonly content: Record<string, Blob>) {}

  get types(): string[] {
    return Object.keys(this.content)
  }

  async getType(type: string): Promise<Blob> {
    const value = this.content[type]
    if (!value) throw new Error(`The clipboard item has no ${type}`)
    return value
  }
}

export const clipboard = {
  async read() {
    if (clipboardFaults.read) throw clipboardFaults.read
    return [
      new ClipboardItem(Object.fromEntries([...clipboardContents].map(([type, text]) => [type, new Blob([text])]))),
    ]
  },
  async has(type: string) {
    return clipboardContents.has(type)
  },
  async readText() {
    return clipboardContents.get('text/plain') ?? ''
  },
  async write([item]: ClipboardItem[]) {
    clipboardContents.clear()
    for (const type of item?.types ?? []) clipboardContents.set(type, (await (await item?.getType(type))?.text()) ?? '')
  },
  async writeText(text: string) {
    clipboardContents.clear()
    clipboardContents.set('text/plain', clipboardFaults.written ?? text)
  },
  clear() {
    clipboardContents.clear()
  },
}
