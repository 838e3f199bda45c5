import type { RandrExtension } from 'x11'
import { ask, type Connection } from './connection'
import type { Bounds, DisplayArea } from './messages'

const CONNECTED = 0

/** The monitors and their work areas. An X server that reports no monitors counts as one. */
export async function readDisplays(x: Connection, randr: RandrExtension | undefined): Promise<DisplayArea[]> {
  const [workX = 0, workY = 0, workWidth, workHeight] = await x.numbers(x.root, '_NET_WORKAREA')
  const free = { x: workX, y: workY, width: workWidth ?? x.size.width, height: workHeight ?? x.size.height }
  const monitors = randr ? await readMonitors(x, randr).catch(() => []) : []
  if (monitors.length === 0) monitors.push({ name: 'screen', bounds: { x: 0, y: 0, ...x.size }, primary: true })
  return monitors.map((monitor) => ({ ...monitor, workArea: overlap(monitor.bounds, free) }))
}

async function readMonitors(x: Connection, randr: RandrExtension): Promise<Omit<DisplayArea, 'workArea'>[]> {
  const resources = await ask<{ outputs: number[]; config_timestamp: number }>((reply) =>
    randr.GetScreenResourcesCurrent(x.root, reply),
  )
  const primary = await ask<number>((reply) => randr.GetOutputPrimary(x.root, reply))
  const monitors: Omit<DisplayArea, 'workArea'>[] = []
  for (const output of resources.outputs) {
    const time = resources.config_timestamp
    const info = await ask<{ crtc: number; connection: number; name: string }>((reply) =>
      randr.GetOutputInfo(output, time, reply),
    )
    if (info.connection !== CONNECTED || !info.crtc) continue
    const area = await ask<Bounds>((reply) => randr.GetCrtcInfo(info.crtc, time, reply))
    const bounds = { x: area.x, y: area.y, width: area.width, height: area.height }
    monitors.push({ name: info.name, bounds, primary: output === primary })
  }
  if (monitors[0] && !monitors.some((monitor) => monitor.primary)) monitors[0].primary = true
  return monitors
}

function overlap(a: Bounds, b: Bounds): Bounds {
  const x = Math.max(a.x, b.x)
  const y = Math.max(a.y, b.y)
  const width = Math.min(a.x + a.width, b.x + b.width) - x
  const height = Math.min(a.y + a.height, b.y + b.height) - y
  return width > 0 && height > 0 ? { x, y, width, height } : a
}
