import type { XEvent } from 'x11'
import type { Connection } from './connection'

const PROTOCOL_VERSION = 5
const HAS_MORE_TYPES = 1
const FROM_PROGRAM = ['XdndEnter', 'XdndPosition', 'XdndLeave', 'XdndDrop']
const FROM_PAGE = ['XdndStatus', 'XdndFinished']

export const DRAG_ATOMS = ['XdndAware', 'XdndTypeList', ...FROM_PROGRAM, ...FROM_PAGE]

/**
 * Programs offer what is dragged to the outermost window under the pointer, which is the shell's. It passes their messages
 * to Chromium's window and the answers back, so that each side takes it for the other.
 */
export class DragRelay {
  private program = 0
  private lastPassed = Promise.resolve()

  constructor(
    private readonly x: Connection,
    private readonly host: number,
    private readonly content: number,
  ) {
    x.setProperty(host, 'XdndAware', 'ATOM', [PROTOCOL_VERSION])
  }

  /** In the order in which they arrived. */
  onMessage(event: XEvent): void {
    this.lastPassed = this.lastPassed.then(() => this.pass(event))
  }

  private async pass({ message_type, data: [sender = 0, ...rest] }: XEvent): Promise<void> {
    const name = this.x.atomName(message_type) ?? ''
    if (FROM_PAGE.includes(name)) this.send(this.program, name, rest)
    if (!FROM_PROGRAM.includes(name)) return
    this.program = sender
    if (name === 'XdndEnter' && (rest[0] ?? 0) & HAS_MORE_TYPES) {
      this.x.setProperty(this.host, 'XdndTypeList', 'ATOM', await this.x.numbers(sender, 'XdndTypeList'))
    }
    this.send(this.content, name, rest)
  }

  private send(window: number, name: string, rest: number[]): void {
    this.x.client.SendClientMessage(window, window, this.x.atom(name), 32, [this.host, ...rest], 0)
  }
}
