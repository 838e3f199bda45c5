/** Window sizes in logical pixels. */
export const MAIN_WINDOW_WIDTH = 1200
export const MAIN_WINDOW_HEIGHT = 800
export const PROMPT_DROPDOWN_WIDTH = 336
export const PROMPT_DROPDOWN_HEIGHT = 182
