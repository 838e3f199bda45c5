/** Positions and sizes on the screen, in device-independent pixels. */
export interface Point {
  x: number
  y: number
}

export interface Size {
  width: number
  height: number
}

export interface Rectangle extends Point, Size {}

export interface DisplayInfo {
  /** The display without task bar, menu bar and dock. */
  workAreaSize: Size
  workArea: Rectangle
  bounds: Rectangle
}
