import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { openDesk } from '../../journeys/desk'
import { startWriting } from '../../journeys/desk/writer'
import { startServers } from '../../servers/start'
import { againstLimit } from './limit'

/** How long Chromium keeps doing background work after it starts. */
const SETTLE_MS = 75_000
const MEASURED_MS = 30_000
/** In percent of one processor core. */
const LIMIT = 1
/** The system counts in hundredths of a second. */
const TICK_MS = 10

/** The CPU usage of the idle application. On a busy machine it can look several times as high. */
export async function measureIdle(built: string) {
  const servers = await startServers({ pagesFolder: join(built, 'app/build/pages') })
  const desk = await openDesk()
  const { vudedir } = await startWriting(desk, servers, built)
  await desk.pointAt({ x: 5, y: 5 })
  await wait(SETTLE_MS)
  const before = processorTime(vudedir.processId)
  await wait(MEASURED_MS)
  const share = (100 * (processorTime(vudedir.processId) - before)) / MEASURED_MS
  await desk.close()
  await servers.stop()
  return `At rest: ${share.toFixed(2)} percent of a processor core, ${againstLimit(share, LIMIT)}`
}

/** The CPU time of a process and all its descendants, in milliseconds. */
function processorTime(id: number, processes = readdirSync('/proc').flatMap(readProcess)): number {
  const own = processes.find((process) => process.id === id)?.time ?? 0
  const children = processes.filter(({ parent }) => parent === id)
  return children.reduce((sum, child) => sum + processorTime(child.id, processes), own)
}

function readProcess(name: string) {
  const id = Number(name)
  if (!id) return []
  try {
    // The program name comes first and can contain spaces.
    const fields = readFileSync(`/proc/${id}/stat`, 'latin1').replace(/.*\) /, '').split(' ').map(Number)
    const [parent, user = 0, system = 0] = [fields[1], fields[11], fields[12]]
    return [{ id, parent, time: (user + system) * TICK_MS }]
  } catch {
    return [] // It has already exited.
  }
}
