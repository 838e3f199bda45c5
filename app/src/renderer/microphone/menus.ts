/** Tracks whether a menu beside the button is open. The menus are separate windows, managed by the main process. */
import type { MicrophoneStore } from './microphoneState'

export function followMenus(store: MicrophoneStore): void {
  window.desktopAPI.onPromptDropdownVisibility((isPromptMenuOpen) => store.set({ isPromptMenuOpen }))
  window.desktopAPI.onPromptSubmenuState(({ visible }) => store.set({ isSubmenuOpen: visible }))
}
