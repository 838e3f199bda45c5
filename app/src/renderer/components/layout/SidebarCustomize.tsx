/*
 * Renders a button that folds a second group of links together with the theme switch. Whether the
 * group is open follows from the user's own choice, kept here, and the shared sidebar state. The
 * folded rows stay mounted: their grid row shrinks to `0fr`, and `inert` keeps them out of focus
 * and clicks.
 */
import { BookA, Brain, ChevronDown, Command, Moon, SlidersHorizontal, Sun } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { ProviderMode } from '../../../services/providers'
import type { Theme } from '../../runtime/useTheme'
import { SidebarGroup } from '../ui/Sidebar'
import { SidebarMenu, SidebarMenuButton, SidebarMenuItem } from '../ui/SidebarMenu'
import { useSidebarState } from '../ui/SidebarProvider'
import { SidebarRoutes } from './SidebarRoutes'

/** A collapsible group. It is always closed while the sidebar is collapsed to icons. */
export function SidebarCustomize({ mode, themeMode, toggleTheme }: Theme & { mode: ProviderMode }) {
  const { t } = useTranslation('sidebarCustomize')
  const { state, isMobile, setOpen } = useSidebarState()
  // Collapsing the sidebar leaves this choice alone, so the group returns as it was when the
  // sidebar expands by other means.
  const [isUnfolded, setUnfolded] = useState(true)
  const isCollapsed = state === 'collapsed' && !isMobile
  const isOpen = isUnfolded && !isCollapsed

  function toggle() {
    if (isCollapsed) setOpen(true)
    // From the icon view a click always opens the group. With `isUnfolded` still true, a plain
    // flip would give false, and the sidebar would expand to a closed group.
    setUnfolded(isCollapsed || !isUnfolded)
  }
  // Memory comes last, so leaving it out in local mode doesn't shift the highlight index of the
  // other rows.
  const rows = [
    { title: t('menu.glossary'), url: '/glossary', icon: BookA },
    { title: t('menu.commands'), url: '/commands', icon: Command },
    ...(mode === 'local' ? [] : [{ title: t('menu.memory'), url: '/memory', icon: Brain }]),
  ]
  const isDark = themeMode === 'dark'
  return (
    <SidebarGroup>
      <SidebarMenu>
        <SidebarMenuItem>
          <SidebarMenuButton tooltip={t('toggles.customize')} aria-expanded={isOpen} onClick={toggle}>
            <SlidersHorizontal />
            {t('toggles.customize')}
            <ChevronDown
              className={`ml-auto transition-transform duration-180 icons-only:hidden ${isOpen ? 'rotate-180' : ''}`}
            />
          </SidebarMenuButton>
        </SidebarMenuItem>
      </SidebarMenu>
      <div
        inert={!isOpen}
        className={`grid transition-[grid-template-rows,opacity] duration-180 ${isOpen ? 'grid-rows-[1fr]' : 'grid-rows-[0fr] opacity-0'}`}
      >
        <div className="overflow-hidden">
          <div className="pt-1 pb-1.5 pl-4">
            <SidebarRoutes rows={rows} size="sm">
              <SidebarMenuItem>
                <SidebarMenuButton size="sm" onClick={toggleTheme}>
                  {isDark ? <Sun /> : <Moon />}
                  {isDark ? t('toggles.lightMode') : t('toggles.darkMode')}
                </SidebarMenuButton>
              </SidebarMenuItem>
            </SidebarRoutes>
          </div>
        </div>
      </div>
    </SidebarGroup>
  )
}
