/** The clipboard of the Electron stand-in. `clipboardContents` holds what lies on it, each format as a text. */
export const clipboardContents = new Map<string, string>()

/** Set by a test: another program that writes something else each time, or that keeps the clipboard to itself. */
export const clipboardFaults: { written?: string; read?: Error } = {}

export function resetClipboard(): void {
  clipboardContents.clear()
  delete clipboardFaults.written
  delete clipboardFaults.read
}

class TextBlob extends Blob {
  constructor(readonly content: string) {
    super([content])
  }
}

export class ClipboardItem {
  constructor(private readonly content: Record<string, TextBlob>) {}

  get types(): string[] {
    return Object.keys(this.content)
  }

  async getType(type: string): Promise<TextBlob | undefined> {
    return this.content[type]
  }
}

export const clipboard = {
  async read() {
    if (clipboardFaults.read) throw clipboardFaults.read
    return [
      new ClipboardItem(Object.fromEntries([...clipboardContents].map(([type, text]) => [type, new TextBlob(text)]))),
    ]
  },
  async readText() {
    return clipboardContents.get('text/plain') ?? ''
  },
  async write([item]: ClipboardItem[]) {
    clipboardContents.clear()
    for (const type of item?.types ?? []) clipboardContents.set(type, (await item?.getType(type))?.content ?? '')
  },
  async writeText(text: string) {
    clipboardContents.clear()
    clipboardContents.set('text/plain', clipboardFaults.written ?? text)
  },
  clear() {
    clipboardContents.clear()
  },
}
