/*
 * Lays a thin strip along each side of the window and a square on each corner, and turns a drag on
 * them into resize messages. A press captures the pointer and stores where it began; moves send
 * the offset from there until the capture is lost. All handles share that one press point, which
 * is undefined while no drag runs.
 */
import { type PointerEvent, useRef } from 'react'
import { RESIZE_EDGES, type ResizeEdge } from '../../../shared/ask'

/**
 * The strips stop 12 px short of the window's ends, which leaves room for the size-3 corner
 * squares. The Record type makes a missing edge a type error.
 */
const ASK_RESIZE_HANDLES: Record<ResizeEdge, string> = {
  n: 'inset-x-3 top-0 h-[5px] cursor-ns-resize',
  s: 'inset-x-3 bottom-0 h-[5px] cursor-ns-resize',
  w: 'inset-y-3 left-0 w-[5px] cursor-ew-resize',
  e: 'inset-y-3 right-0 w-[5px] cursor-ew-resize',
  nw: 'top-0 left-0 size-3 cursor-nwse-resize',
  se: 'right-0 bottom-0 size-3 cursor-nwse-resize',
  ne: 'top-0 right-0 size-3 cursor-nesw-resize',
  sw: 'bottom-0 left-0 size-3 cursor-nesw-resize',
}

/** The handles report how far the pointer is from its press point; the main process computes the bounds. */
export function AskResizeHandles() {
  const { askWindow } = window.desktopAPI
  const pressPoint = useRef<{ x: number; y: number }>(undefined)

  function start(event: PointerEvent) {
    if (event.button !== 0) return
    event.preventDefault()
    // Without the capture, moves would stop arriving as soon as the pointer left the 5 px strip.
    event.currentTarget.setPointerCapture(event.pointerId)
    // Screen coordinates stay comparable when the window's left or top edge moves during the drag;
    // client coordinates would shift with it.
    pressPoint.current = { x: event.screenX, y: event.screenY }
    askWindow.resizeStart()
  }

  function move(edge: ResizeEdge, { screenX, screenY }: PointerEvent) {
    // The offset is the total since the press, not since the last move: pressed at x 2 and now at
    // 42 gives 40. Plain hovering has no press point and sends nothing.
    if (pressPoint.current) askWindow.resize(edge, screenX - pressPoint.current.x, screenY - pressPoint.current.y)
  }

  // The capture also ends with a release and with a cancelled pointer.
  function end() {
    pressPoint.current = undefined
    askWindow.resizeEnd()
  }

  return RESIZE_EDGES.map((edge) => (
    <div
      key={edge}
      data-edge={edge}
      className={`absolute z-10 touch-none [-webkit-app-region:no-drag] ${ASK_RESIZE_HANDLES[edge]}`}
      onPointerDown={start}
      onPointerMove={(event) => move(edge, event)}
      onLostPointerCapture={end}
    />
  ))
}

/**
 * Purely decorative: it ignores the pointer, so a press on it reaches whatever lies beneath.
 */
export const AskResizeGrip = () => (
  <svg
    aria-hidden="true"
    viewBox="0 0 8 8"
    className="pointer-events-none absolute right-[5px] bottom-[5px] size-2 stroke-muted opacity-50"
  >
    <path d="M7.5 0.5 0.5 7.5M7.5 4.5 4.5 7.5" strokeLinecap="round" />
  </svg>
)
