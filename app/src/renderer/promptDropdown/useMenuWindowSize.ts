import { useEffect, useRef } from 'react'
import type { ProviderMode } from '../../services/providers'
import { type PromptDropdownPosition, promptDropdownSize } from '../../shared/promptWindows'
import type { Size } from '../../shared/screen'

/** The number of rows depends on the service mode, which can change while the menu is open. */
export function useMenuWindowSize(mode: ProviderMode, isVisible: boolean): void {
  const position = useRef<PromptDropdownPosition>(undefined)
  useEffect(
    () =>
      window.desktopAPI.onPromptDropdownPosition((reported) => {
        position.current = reported
      }),
    [],
  )
  useEffect(() => {
    if (isVisible && position.current) void fitWindow(promptDropdownSize(mode), position.current)
  }, [mode, isVisible])
}

/** The edge facing the floating button stays in place. */
async function fitWindow({ width, height }: Size, { y, displayBounds }: PromptDropdownPosition): Promise<void> {
  const bounds = await window.desktopAPI.getPromptDropdownWindowBounds()
  if (!bounds || (bounds.width === width && bounds.height === height)) return
  const isAboveButton = y >= displayBounds.y + displayBounds.height / 2
  const top = isAboveButton ? bounds.y + bounds.height - height : bounds.y
  window.desktopAPI.setPromptDropdownWindowBounds(bounds.x, top, width, height)
}
