import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import type { Page } from 'playwright-core'
import { WebSocket } from 'ws'
import { until } from '../../journeys/desk/until'

/** A page's heap usage in bytes, after garbage collection. */
export async function measurePage(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page)
  await session.send('HeapProfiler.collectGarbage')
  const { usedSize } = await session.send('Runtime.getHeapUsage')
  await session.detach()
  return usedSize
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
  let lastId = 0
  async function ask(method: string) {
    const id = ++lastId
    socket.send(JSON.stringify({ id, method }))
    for (;;) {
      const [message] = await once(socket, 'message')
      const answer = JSON.parse(String(message))
      if (answer.id === id) return answer.result
    }
  }
  return {
    async measure(): Promise<number> {
      await ask('HeapProfiler.collectGarbage')
      return (await ask('Runtime.getHeapUsage')).usedSize
    },
    /** Until then the process cannot end. */
    disconnect: () => socket.close(),
  }
}
