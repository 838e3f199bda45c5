import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { WebSocket } from 'ws'
import { until } from '../../journeys/desk/until'

/** What a page keeps in memory, in bytes. Taking a snapshot collects the garbage first. */
export async function measurePage(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page)
  const chunks: string[] = []
  session.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => chunks.push(chunk))
  await session.send('HeapProfiler.takeHeapSnapshot')
  await session.detach()
  return sizeWithoutCode(chunks.join(''))
}

/** For a process started with `--inspect-port=0`. A signal opens its inspector, and it prints the address. */
export async function connectToProcess(id: number, outputFile: string) {
  process.kill(id, 'SIGUSR1')
  const address = await until(
    'the inspector',
    () => /Debugger listening on (ws:\S+)/.exec(readFileSync(outputFile, 'utf8'))?.[1],
  )
  const socket = new WebSocket(address)
  await once(socket, 'open')
  return {
    measure: () =>
      new Promise<number>((resolve) => {
        const chunks: string[] = []
        socket.on('message', function listen(data) {
          const { method, params } = JSON.parse(String(data))
          if (method === 'HeapProfiler.addHeapSnapshotChunk') return chunks.push(params.chunk)
          socket.off('message', listen)
          resolve(sizeWithoutCode(chunks.join('')))
        })
        socket.send(JSON.stringify({ id: 1, method: 'HeapProfiler.takeHeapSnapshot' }))
      }),
    /** Until then the process cannot end. */
    disconnect: () => socket.close(),
  }
}

/** Functions are compiled when they have run often enough, so compiled code grows for hours without a leak. */
function sizeWithoutCode(snapshot: string) {
  const { snapshot: description, nodes } = JSON.parse(snapshot)
  const { node_fields: fields, node_types: types } = description.meta
  const [type, size, code] = [fields.indexOf('type'), fields.indexOf('self_size'), types[0].indexOf('code')]
  let sum = 0
  for (let node = 0; node < nodes.length; node += fields.length) {
    if (nodes[node + type] !== code) sum += nodes[node + size]
  }
  return sum
}
