import { pathToFileURL } from 'node:url'
import type { XEvent } from 'x11'
import { Connection } from '../x11/connection'
import { DRAG_ATOMS } from '../x11/dragRelay'
import { type SelectionName, Selections } from '../x11/selections'

/** Drops a file as a file manager does, and resolves when the window has read it. */
export async function dropFile(display: string, file: string, target: { window: number; x: number; y: number }) {
  const x = await Connection.open(display)
  await x.internAtoms([...DRAG_ATOMS, 'ATOM', 'XdndActionCopy', 'text/uri-list'])
  const own = x.client.AllocID()
  x.client.CreateWindow(own, x.root, 0, 0, 1, 1, 0, 0, 1, 0, {})
  const files = Buffer.from(`${pathToFileURL(file)}\r\n`)
  await new Selections(x).offer('XdndSelection' as SelectionName, { 'text/uri-list': files })

  const send = (message: string, ...data: number[]) =>
    x.client.SendClientMessage(target.window, target.window, x.atom(message), 32, [own, ...data], 0)
  const hear = (message: string) =>
    new Promise<XEvent>((resolve) => {
      x.client.on('event', (event) => x.atomName(event.message_type) === message && resolve(event))
    })

  // File managers offer more formats than fit into the message, so they list them in a property.
  x.setProperty(own, 'XdndTypeList', 'ATOM', [x.atom('text/uri-list')])
  send('XdndEnter', (5 << 24) | 1, 0, 0, 0)
  for (let accepts = false; !accepts; ) {
    const status = hear('XdndStatus')
    send('XdndPosition', 0, (target.x << 16) | target.y, 0, x.atom('XdndActionCopy'))
    accepts = ((await status).data[1] ?? 0) % 2 === 1
  }
  const finished = hear('XdndFinished')
  send('XdndDrop', 0, 0, 0, 0)
  await finished
  x.client.terminate()
}
