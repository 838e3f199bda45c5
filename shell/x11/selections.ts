import x11, { type XEvent } from 'x11'
import { ask, type Connection } from './connection'

/** The clipboard and the primary (mouse) selection. */
export type SelectionName = 'CLIPBOARD' | 'PRIMARY'

const ANY_TYPE = 0
const NEW_VALUE = 0
const REPLACE = 0
const APPEND = 2
const ATOM = 4

/** An unresponsive program must not block the others. */
const ANSWER_TIME_MS = 2000
const WAKE_AFTER_MS = 50
/** Below the maximum request size that every X server accepts. */
const PIECE_BYTES = 200_000

/**
 * X11 does not store the clipboard. On each paste, the program that copied is asked for the data in one of the formats
 * it offers.
 */
export class Selections {
  private readonly id: number
  /** What this application offers, by selection and format. */
  private readonly offers = new Map<number, Map<string, Buffer>>()
  private readonly waiting = new Set<(event: XEvent) => void>()

  constructor(private readonly x: Connection) {
    this.id = this.createWindow()
    x.client.on('event', (event) => {
      if (event.name === 'SelectionRequest' && event.owner === this.id) void this.answer(event)
      if (event.name === 'SelectionClear' && event.owner === this.id) this.offers.delete(event.selection)
      for (const check of this.waiting) check(event)
    })
  }

  async formats(selection: SelectionName): Promise<string[]> {
    const atoms = await this.read(selection, 'TARGETS')
    if (!atoms) return []
    const data = Buffer.from(atoms)
    return Promise.all(Array.from({ length: data.length / 4 }, (_, index) => this.nameOf(data.readUInt32LE(index * 4))))
  }

  /** Returns nothing if the selection lacks this format. */
  async read(selection: SelectionName, format: string): Promise<Uint8Array | undefined> {
    const [from, target, place, incremental] = await this.atoms(selection, format, 'SHELL_SELECTION', 'INCR')
    // One window per request keeps the replies separate.
    const window = this.createWindow()
    const take = () =>
      ask<{ type: number; data: Buffer }>((reply) =>
        this.x.client.GetProperty(1, window, place, ANY_TYPE, 0, 0x1fffffff, reply),
      )
    const nextPiece = () =>
      this.next((event) => event.name === 'PropertyNotify' && event.wid === window && event.state === NEW_VALUE)
    try {
      const answered = this.next((event) => event.name === 'SelectionNotify' && event.requestor === window)
      this.x.client.ConvertSelection(window, from, target, place, 0)
      if (!(await answered)?.property) return undefined

      let written = nextPiece()
      const whole = await take()
      if (whole.type !== incremental) return whole.data
      const pieces: Buffer[] = []
      // Each chunk is written once the previous one has been read. An empty chunk marks the end.
      while (await written) {
        written = nextPiece()
        const { data } = await take()
        if (data.length === 0) return Buffer.concat(pieces)
        pieces.push(data)
      }
      return undefined
    } finally {
      this.x.client.DestroyWindow(window)
    }
  }

  /** Passing no formats clears the selection. */
  async offer(selection: SelectionName, content: Record<string, Uint8Array>): Promise<void> {
    const [name] = await this.atoms(selection)
    const formats = Object.entries(content).map(([format, data]) => [format, Buffer.from(data)] as const)
    this.offers.set(name, new Map(formats))
    this.x.client.SetSelectionOwner(formats.length ? this.id : 0, name)
    await this.x.client.sync()
  }

  private async answer({ requestor, selection, target, property, time }: XEvent): Promise<void> {
    const offer = this.offers.get(selection)
    const format = await this.nameOf(target)
    const place = property || target
    const data = offer?.get(format)
    if (offer && format === 'TARGETS') {
      const formats = await this.atoms('TARGETS', ...offer.keys())
      this.x.client.ChangeProperty(REPLACE, requestor, place, ATOM, 32, formats)
    } else if (data) {
      this.x.client.ChangeProperty(REPLACE, requestor, place, target, 8, data.subarray(0, PIECE_BYTES))
      for (let start = PIECE_BYTES; start < data.length; start += PIECE_BYTES) {
        this.x.client.ChangeProperty(APPEND, requestor, place, target, 8, data.subarray(start, start + PIECE_BYTES))
      }
    }
    const isAnswered = data || (offer && format === 'TARGETS')
    const event = { name: 'SelectionNotify', time, requestor, selection, target, property: isAnswered ? place : 0 }
    this.x.client.SendEvent(requestor, 0, 0, event)
    this.wakeSoon(requestor)
  }

  /**
   * In about one paste of 300, Chromium does not notice a reply until another event arrives, and by then the application has
   * restored the clipboard. So a meaningless event follows each reply.
   */
  private wakeSoon(requestor: number): void {
    setTimeout(() => this.x.client.SendClientMessage(requestor, requestor, ATOM, 32, [0, 0, 0, 0, 0], 0), WAKE_AFTER_MS)
  }

  private next(matches: (event: XEvent) => boolean): Promise<XEvent | undefined> {
    return new Promise((resolve) => {
      const end = (event?: XEvent) => {
        clearTimeout(timer)
        this.waiting.delete(check)
        resolve(event)
      }
      const check = (event: XEvent) => {
        if (matches(event)) end(event)
      }
      const timer = setTimeout(end, ANSWER_TIME_MS)
      this.waiting.add(check)
    })
  }

  private createWindow(): number {
    const id = this.x.client.AllocID()
    const eventMask = x11.eventMask.PropertyChange
    this.x.client.CreateWindow(id, this.x.root, 0, 0, 1, 1, 0, 0, 1, 0, { eventMask })
    return id
  }

  private nameOf(atom: number): Promise<string> {
    return ask((reply) => this.x.client.GetAtomName(atom, reply))
  }

  private atoms<Names extends string[]>(...names: Names): Promise<{ [Index in keyof Names]: number }> {
    const atoms = names.map((name) => ask<number>((reply) => this.x.client.InternAtom(false, name, reply)))
    return Promise.all(atoms) as Promise<{ [Index in keyof Names]: number }>
  }
}
