/** Whether one of the menus beside the button is open. They are windows of their own, and the main process opens and closes them. */
import type { MicrophoneStore } from './microphoneState'

export function followMenus(store: MicrophoneStore): void {
  window.desktopAPI.onPromptDropdownVisibility((isPromptMenuOpen) => store.set({ isPromptMenuOpen }))
  window.desktopAPI.onPromptSubmenuState(({ visible }) => store.set({ isSubmenuOpen: visible }))
}
