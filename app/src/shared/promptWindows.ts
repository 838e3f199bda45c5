import type { ProviderMode } from './providerMode'
import type { Point, Rectangle, Size } from './screen'

/** The views of the submenu. */
export type PromptSubmenuKind = 'prompts' | 'model' | 'languages'

export interface PromptSubmenuState {
  kind: PromptSubmenuKind | null
  visible: boolean
}

export interface PromptSubmenuRequest {
  kind: PromptSubmenuKind
  /** The menu row that the submenu opens beside, in the menu window's coordinates. */
  anchorRect?: { top: number; bottom: number; right: number }
  /** A screen position, for a submenu without a row. */
  position?: Point
  standalone?: boolean
}

export interface PromptDropdownPosition extends Point {
  displayBounds: Rectangle
}

/** In own-key mode the menu has a third row, for the model. */
export const promptDropdownSize = (mode: ProviderMode): Size => ({
  width: 336,
  height: mode === 'bring-your-key' ? 202 : 156,
})
