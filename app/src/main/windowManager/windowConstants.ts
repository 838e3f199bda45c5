/** Window sizes in logical pixels. */
export const MAIN_WINDOW_WIDTH = 1200
export const MAIN_WINDOW_HEIGHT = 800
