/** The clipboard of the Electron stand-in. `clipboardContents` holds its contents, one string per format. */
export const clipboardContents = new Map<string, string>()

/** Set by a test to simulate another program that keeps overwriting or locking the clipboard. */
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
