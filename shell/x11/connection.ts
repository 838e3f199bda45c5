import x11, { type XClient, type XDisplay } from 'x11'

/** A connection to the X server, with names instead of atoms and promises instead of callbacks. */
export class Connection {
  private readonly atoms = new Map<string, number>()

  private constructor(
    readonly client: XClient,
    readonly root: number,
    readonly size: { width: number; height: number },
  ) {}

  static async open(name = process.env.DISPLAY): Promise<Connection> {
    const display = await ask<XDisplay>((reply) => x11.createClient({ display: name }, reply))
    // A window can be destroyed while a request for it is in flight. The resulting error is harmless.
    display.client.on('error', () => {})
    const screen = display.screen[0]
    if (!screen) throw new Error('The display has no screen')
    return new Connection(display.client, screen.root, { width: screen.pixel_width, height: screen.pixel_height })
  }

  async internAtoms(names: readonly string[]): Promise<void> {
    await Promise.all(
      names.map(async (name) => {
        this.atoms.set(name, await ask<number>((reply) => this.client.InternAtom(false, name, reply)))
      }),
    )
  }

  atom(name: string): number {
    const atom = this.atoms.get(name)
    if (atom === undefined) throw new Error(`Unknown atom: ${name}`)
    return atom
  }

  atomName(atom: number): string | undefined {
    for (const [name, known] of this.atoms) if (known === atom) return name
    return undefined
  }

  setProperty(window: number, name: string, type: string, values: number[] | string): void {
    const text = typeof values === 'string'
    const data = text ? Buffer.from(values) : values
    this.client.ChangeProperty(0, window, this.atom(name), this.atom(type), text ? 8 : 32, data)
  }

  removeProperty(window: number, name: string): void {
    this.client.DeleteProperty(window, this.atom(name))
  }

  async property(window: number, name: string): Promise<Buffer> {
    const property = await ask<{ data: Buffer }>((reply) =>
      this.client.GetProperty(0, window, this.atom(name), 0, 0, 10_000, reply),
    ).catch(() => undefined)
    return property?.data ?? Buffer.alloc(0)
  }

  async numbers(window: number, name: string): Promise<number[]> {
    const data = await this.property(window, name)
    return Array.from({ length: Math.floor(data.length / 4) }, (_, index) => data.readUInt32LE(index * 4))
  }

  /** Requests to the window manager are sent as messages to the root window. */
  tellWindowManager(window: number, name: string, data: number[]): void {
    this.client.SendClientMessage(this.root, window, this.atom(name), 32, data)
  }
}

export function ask<T>(request: (reply: (error: Error | null, reply: T) => void) => void): Promise<T> {
  return new Promise((resolve, reject) => {
    request((error, reply) => (error ? reject(error) : resolve(reply)))
  })
}
