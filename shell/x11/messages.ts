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

/** What the display tells without being asked. Windows are named by the number that the application knows them by. */
export interface DisplayEvents {
  /** Chromium has opened a window; it is hidden until a host takes it in. */
  chromiumWindow: [content: number]
  bounds: [window: number, bounds: Bounds]
  state: [window: number, state: WindowState]
  closeRequest: [window: number]
  active: [window: number | null]
  displays: []
  /** Told once after each question for its place. */
  pointerMoved: []
  hotkey: [name: string]
}
