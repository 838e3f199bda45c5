/**
 * Tracks whether the pointer is over the button. The window is click-through and gets no pointer events, so the main process
 * reports the cursor position. The window accepts clicks only while the button is hovered.
 */
import { isWithinReach } from './buttonOnScreen'
import { type MicrophoneStore, watch } from './microphoneState'

export function followPointer(store: MicrophoneStore, getButton: () => HTMLElement | null): void {
  const setHovered = (isHovered: boolean) => {
    if (store.get().isHovered !== isHovered) store.set({ isHovered })
  }
  const isFollowed = () => !store.get().isDragging && store.get().isHidden === false

  window.desktopAPI.onMicrophonePointerUpdate((pointer) => {
    const button = getButton()?.getBoundingClientRect()
    // Ignore a report that was already in flight when a drag began.
    if (!isFollowed() || !button) return
    if (!pointer.near) return setHovered(false)
    const { cursor, bounds } = pointer
    setHovered(isWithinReach({ x: cursor.x - bounds.x, y: cursor.y - bounds.y }, button))
  })
  watch(store, isFollowed, (isOn) => {
    window.desktopAPI.setMicrophonePointerTracking(isOn)
    if (store.get().isHidden) setHovered(false)
  })
  watch(
    store,
    ({ isHovered, isDragging }) => isHovered || isDragging,
    (isTouched) => window.desktopAPI.setMicrophoneIgnoreMouseEvents(!isTouched, isTouched ? {} : { forward: true }),
  )
}
