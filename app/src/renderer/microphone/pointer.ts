/**
 * Whether the pointer is on the button. The window lets clicks through to what lies below it, and so does not see the pointer: the
 * main process tells where it is. Only while it is on the button does the window take clicks.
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
    // A report that was under way when a drag began says nothing about it.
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
