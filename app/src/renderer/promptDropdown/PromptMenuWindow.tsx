/*
 * Builds the prompt menu's window from the quick actions and the setting rows. The desktop side
 * reports when the menu is shown or hidden, and that flag goes to both the hook that supplies the
 * choices and the one for the window size.
 */
import { useEffect, useState } from 'react'
import type { PromptSubmenuKind } from '../../shared/promptWindows'
import { PromptMainMenu } from './PromptMainMenu'
import { PromptQuickActions } from './PromptQuickActions'
import { PromptWindowFrame } from './PromptWindowFrame'
import { useMenuWindowSize } from './useMenuWindowSize'
import { usePromptChoices } from './usePromptChoices'

export function PromptMenuWindow() {
  const [isVisible, setIsVisible] = useState(false)
  useEffect(() => window.desktopAPI.onPromptDropdownVisibility(setIsVisible), [])
  const choices = usePromptChoices(isVisible)
  useMenuWindowSize(choices.providerMode, isVisible)
  return (
    <PromptWindowFrame onEscape={window.desktopAPI.hidePromptDropdown}>
      <PromptQuickActions {...choices} />
      <PromptMainMenu {...choices} onOpenSubmenu={openSubmenu} />
    </PromptWindowFrame>
  )
}

function openSubmenu(kind: PromptSubmenuKind, row: HTMLElement): void {
  const { top, bottom, right } = row.getBoundingClientRect()
  // The position is relative to this page, not to the screen, and is rounded because layout can
  // give fractions of a pixel.
  const anchorRect = { top: Math.round(top), bottom: Math.round(bottom), right: Math.round(right) }
  window.desktopAPI.showPromptSubmenu({ kind, anchorRect })
}
