/*
 * Answers questions about displays and the pointer from the shared runtime state. Displays are
 * converted to Electron's form on every call, while the pointer position is cached between
 * queries. `follow` subscribes to display events: pointer movement clears the cache, and a layout
 * change refreshes the list and emits the differences as Electron events.
 */
import { EventEmitter } from 'node:events'
import { refuseUnknown } from '../missing'
import { runtime } from '../runtime'
import type { Bounds, DisplayArea } from '../x11/messages'

/** Programs can move the pointer too, and X11 sends no event for that. */
const POINTER_TRUSTED_MS = 1000

/** Electron's `screen`. Call `follow` to start tracking display changes. */
export function createScreen() {
  const all = () => runtime().displays.map(describe)
  const primary = () =>
    describe(runtime().displays.find((display) => display.primary) ?? (runtime().displays[0] as DisplayArea), 0)
  // Starts from the primary display and replaces it only for a strictly smaller distance, so the
  // primary wins ties.
  const nearest = (distance: (display: Electron.Display) => number) =>
    all().reduce((best, display) => (distance(display) < distance(best) ? display : best), primary())

  /** Cached, because applications poll this many times a second and each query wakes two threads. */
  let pointer: (Electron.Point & { askedAt: number }) | undefined

  const members = {
    getAllDisplays: all,
    getPrimaryDisplay: primary,
    getCursorScreenPoint: () => {
      const askedAt = Date.now()
      // With an answer from time 5000, a call at 6000 still uses it and one at 6001 asks again,
      // unless a `pointerMoved` event cleared it first.
      if (!pointer || askedAt - pointer.askedAt > POINTER_TRUSTED_MS) {
        pointer = { ...runtime().display.askSync('pointer'), askedAt }
      }
      return { x: pointer.x, y: pointer.y }
    },
    getDisplayNearestPoint: (point: Electron.Point) => nearest(({ bounds }) => distanceTo(bounds, point)),
    // An overlap counts as a negative distance, so it beats any gap and the largest overlap wins:
    // 200 by 100 shared pixels score -20000. Zero overlap is falsy, and then the distance to the
    // area's centre decides.
    getDisplayMatching: (area: Electron.Rectangle) => {
      const centre = { x: area.x + area.width / 2, y: area.y + area.height / 2 }
      // Without any overlap the closest display matches.
      return nearest(({ bounds }) => -sharedArea(bounds, area) || distanceTo(bounds, centre))
    },
  } satisfies Partial<Electron.Screen>
  const screen = Object.assign(new EventEmitter(), members)

  function follow(): void {
    const { display } = runtime()
    display.on('pointerMoved', () => {
      pointer = undefined
    })
    display.on('displays', async () => {
      // Taken before the list is replaced, since `all` reads the current one.
      const before = all()
      runtime().displays = await display.ask('displays')
      reportChanges(screen, before, all())
    })
  }
  return { screen: refuseUnknown(screen, 'electron.screen'), follow }
}

/**
 * Matches displays by id and reports additions and changes before removals. A change names which
 * of `bounds` and `workArea` differ.
 */
function reportChanges(screen: EventEmitter, before: Electron.Display[], after: Electron.Display[]): void {
  for (const display of after) {
    const old = before.find(({ id }) => id === display.id)
    if (!old) screen.emit('display-added', {}, display)
    else {
      const changed = (['bounds', 'workArea'] as const).filter(
        (key) => JSON.stringify(old[key]) !== JSON.stringify(display[key]),
      )
      if (changed.length > 0) screen.emit('display-metrics-changed', {}, display, changed)
    }
  }
  for (const old of before) if (!after.some(({ id }) => id === old.id)) screen.emit('display-removed', {}, old)
}

function describe({ name, bounds, workArea }: DisplayArea, index: number): Electron.Display {
  const { width, height } = bounds
  return {
    id: index + 1,
    label: name,
    bounds,
    workArea,
    size: { width, height },
    workAreaSize: { width: workArea.width, height: workArea.height },
    scaleFactor: 1,
    rotation: 0,
    internal: false,
    detected: true,
    monochrome: false,
    touchSupport: 'unknown',
    accelerometerSupport: 'unknown',
    colorDepth: 24,
    colorSpace: '',
    depthPerComponent: 8,
    displayFrequency: 60,
    maximumCursorSize: { width: 0, height: 0 },
    nativeOrigin: { x: bounds.x, y: bounds.y },
  }
}

/**
 * Zero inside the area, otherwise the straight-line distance to its nearest pixel. The last column
 * is x + width - 1: with x = 0 and width 1280, a point at 1279 is inside and one at 1280 is 1
 * away.
 */
function distanceTo({ x, y, width, height }: Bounds, point: Electron.Point): number {
  return Math.hypot(
    Math.max(x - point.x, 0, point.x - x - width + 1),
    Math.max(y - point.y, 0, point.y - y - height + 1),
  )
}

function sharedArea(a: Bounds, b: Bounds): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x)
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y)
  // Both sides must be positive: for areas that lie apart in both directions, two negative sides
  // would multiply to a positive area.
  return width > 0 && height > 0 ? width * height : 0
}
