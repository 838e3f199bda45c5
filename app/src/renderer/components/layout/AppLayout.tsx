/*
 * Places the sidebar beside a main column that holds the title bar and one scrolling box for the
 * current page. The sidebar provider wraps both sides, since the title bar's trigger and the
 * sidebar belong to the same state. The sidebar has its own error boundary: if it fails to render,
 * a box of the same width shows the message and the page stays usable.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { useLocation } from 'react-router'
import { isMac } from '../../../shared/operatingSystem'
import type { Theme } from '../../runtime/useTheme'
import { ErrorBoundary } from '../ErrorBoundary'
import { SidebarTrigger } from '../ui/Sidebar'
import { SidebarProvider } from '../ui/SidebarProvider'
import { AppSidebar } from './AppSidebar'
import { WindowTitleBar } from './WindowTitleBar'

/** The frame around all pages. */
export function AppLayout({ themeMode, toggleTheme, children }: Theme & { children: ReactNode }) {
  const scroller = useRef<HTMLDivElement>(null)
  const { pathname } = useLocation()
  // All pages share one scroll container, so scroll to the top on navigation.
  useLayoutEffect(() => {
    // A layout effect runs before the browser paints, so the new page isn't first painted at the
    // old offset.
    scroller.current?.scrollTo(0, 0)
  }, [pathname])

  return (
    <SidebarProvider>
      <ErrorBoundary name="sidebar" frame={(message) => <div className="w-(--sidebar-width) border-r">{message}</div>}>
        <AppSidebar themeMode={themeMode} toggleTheme={toggleTheme} />
      </ErrorBoundary>
      <main className="flex min-w-0 flex-1 flex-col">
        <div className={isMac ? 'md:hidden' : undefined}>
          <WindowTitleBar>
            <SidebarTrigger className="md:hidden" />
          </WindowTitleBar>
        </div>
        <div
          ref={scroller}
          className="relative flex min-h-0 flex-1 flex-col scroll-pt-16 scroll-pb-4 overflow-y-auto [scrollbar-gutter:stable]"
        >
          {children}
        </div>
      </main>
    </SidebarProvider>
  )
}
