export interface Bounds {
  x: number
  y: number
  width: number
  height: number
}

export interface WindowState {
  minimized: boolean
  maximized: boolean
}

export interface HostOptions {
  bounds: Bounds
  minimumSize: { width: number; height: number }
  className: string
  pid: number
  frame: boolean
  focusable: boolean
  resizable: boolean
}

export interface DisplayArea {
  name: string
  bounds: Bounds
  workArea: Bounds
  primary: boolean
}

/** Events from the display. Windows are identified by the id that the application uses. */
export interface DisplayEvents {
  /** Chromium has opened a window. It stays hidden until a host window adopts it. */
  chromiumWindow: [content: number]
  bounds: [window: number, bounds: Bounds]
  state: [window: number, state: WindowState]
  closeRequest: [window: number]
  active: [window: number | null]
  displays: []
  /** Sent once after each query for the pointer's position. */
  pointerMoved: []
  hotkey: [name: string]
}
