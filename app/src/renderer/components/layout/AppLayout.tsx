import type { ReactNode } from 'react'
import { isMac } from '../../../shared/operatingSystem'
import type { Theme } from '../../runtime/useTheme'
import { SidebarTrigger } from '../ui/Sidebar'
import { SidebarProvider } from '../ui/SidebarProvider'
import { AppSidebar } from './AppSidebar'
import { WindowTitleBar } from './WindowTitleBar'

/** The frame around all pages. */
export const AppLayout = ({ themeMode, toggleTheme, children }: Theme & { children: ReactNode }) => (
  <SidebarProvider>
    <AppSidebar themeMode={themeMode} toggleTheme={toggleTheme} />
    <main className="flex min-w-0 flex-1 flex-col">
      <div className={isMac ? 'md:hidden' : undefined}>
        <WindowTitleBar>
          <SidebarTrigger className="md:hidden" />
        </WindowTitleBar>
      </div>
      <div className="min-h-0 flex-1 overflow-y-auto">{children}</div>
    </main>
  </SidebarProvider>
)
