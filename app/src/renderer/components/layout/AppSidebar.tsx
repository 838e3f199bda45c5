/*
 * Lays out the sidebar from the logo and mode button, through the page links and a foldable group,
 * down to the news, settings and account entries. The provider mode is read once here and handed
 * to both the mode button and the foldable group, so the two agree. A click only changes the
 * route; the new path then comes back through the router, marks the current entry and closes the
 * mobile sidebar. The theme props are just passed on to the foldable group.
 */
import { AudioLines, ChartColumn, History, House, Megaphone, Settings } from 'lucide-react'
import { useContext, useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { useProviderMode } from '../../hooks/useProviderMode'
import type { Theme } from '../../runtime/useTheme'
import {
  Sidebar,
  SidebarContent,
  SidebarFooter,
  SidebarGroup,
  SidebarGroupContent,
  SidebarGroupLabel,
  SidebarHeader,
  SidebarRail,
} from '../ui/Sidebar'
import { SidebarMenu, SidebarMenuButton, SidebarMenuItem } from '../ui/SidebarMenu'
import { useSidebarState } from '../ui/SidebarProvider'
import { WhatsNewContext } from '../WhatsNew/WhatsNewProvider'
import { Logo } from './Logo'
import { SidebarAccount } from './SidebarAccount'
import { SidebarCustomize } from './SidebarCustomize'
import { SidebarModeButton } from './SidebarModeButton'
import { SidebarRoutes } from './SidebarRoutes'

/** The main navigation. */
export function AppSidebar(theme: Theme) {
  const { t } = useTranslation(['sidebarNavigation', 'sidebarFooter', 'whatsNew'])
  const { pathname } = useLocation()
  const navigate = useNavigate()
  // The effect below depends on this setter, so its identity must stay stable between renders. A
  // new function each time would close the mobile sidebar without any navigation.
  const { setOpenMobile } = useSidebarState()
  // The news button stays disabled until `available` is truthy. `open` is used directly as the
  // click handler, so it is called with the click event.
  const whatsNew = useContext(WhatsNewContext)
  const mode = useProviderMode()

  // On a narrow window the sidebar covers the page that was just chosen.
  useEffect(() => setOpenMobile(false), [pathname, setOpenMobile])

  // Settings is not one of the `SidebarRoutes` rows, so the sliding highlight doesn't reach it and
  // the button brings its own active background. The comparison is exact: a nested path under
  // `/settings` would not mark it.
  const isInSettings = pathname === '/settings'
  return (
    <Sidebar>
      <SidebarHeader className="app-drag flex-row items-center justify-between py-1.5 pl-4 icons-only:justify-center icons-only:px-0">
        <div className="icons-only:hidden">
          <Logo />
        </div>
        <SidebarModeButton mode={mode} />
      </SidebarHeader>
      <SidebarContent>
        <SidebarGroup>
          <SidebarGroupLabel>{t('sidebarNavigation:groupLabel.application')}</SidebarGroupLabel>
          <SidebarGroupContent>
            <SidebarRoutes
              rows={[
                { title: t('sidebarNavigation:menu.home'), url: '/', icon: House },
                { title: t('sidebarNavigation:menu.fileTranscription'), url: '/file-transcription', icon: AudioLines },
                { title: t('sidebarNavigation:menu.usage'), url: '/usage', icon: ChartColumn },
                { title: t('sidebarNavigation:menu.history'), url: '/history', icon: History },
              ]}
            />
          </SidebarGroupContent>
        </SidebarGroup>
        <SidebarCustomize mode={mode} {...theme} />
      </SidebarContent>
      <SidebarFooter>
        <SidebarMenu>
          <SidebarMenuItem>
            <SidebarMenuButton
              disabled={!whatsNew.available}
              aria-haspopup="dialog"
              onClick={whatsNew.open}
              tooltip={t('whatsNew:menu')}
            >
              <Megaphone />
              {t('whatsNew:menu')}
            </SidebarMenuButton>
          </SidebarMenuItem>
          <SidebarMenuItem>
            <SidebarMenuButton
              tooltip={t('sidebarFooter:settingsTooltip')}
              isActive={isInSettings}
              aria-current={isInSettings ? 'page' : undefined}
              onClick={() => navigate('/settings')}
              className="data-active:bg-marked"
            >
              <Settings />
              {t('sidebarFooter:settings')}
            </SidebarMenuButton>
          </SidebarMenuItem>
        </SidebarMenu>
        <SidebarAccount />
      </SidebarFooter>
      <SidebarRail />
    </Sidebar>
  )
}
