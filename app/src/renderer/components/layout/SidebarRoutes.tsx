/*
 * Renders a menu of page links with a single highlight behind them, drawn as the menu's
 * `::before`. The rows and the path go to `useSidebarActiveRow`, which turns the matching index
 * into the CSS variable that positions the highlight. A click only navigates; the changed path
 * then renders the group again and starts the slide.
 */
import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { twMerge } from 'tailwind-merge'
import { SidebarMenu, SidebarMenuButton, SidebarMenuItem } from '../ui/SidebarMenu'
import { useSidebarActiveRow } from './useSidebarActiveRow'

interface SidebarRoute {
  title: string
  /**
   * Must equal the router's pathname exactly to be marked, and must be unique in the group because
   * it is the React key.
   */
  url: string
  icon: LucideIcon
}

interface SidebarRoutesProps {
  rows: SidebarRoute[]
  /**
   * Sets the button size and the highlight's step together: row index 2 is offset by 4.5rem in
   * `default` and 4rem in `sm`.
   */
  size?: 'default' | 'sm'
  /** Extra rows that are not routes. */
  children?: ReactNode
}

/** The group has one highlight that slides to the current page's row. Its offset is (row height + gap) × row index. */
const highlight = {
  default: 'before:h-8 before:translate-y-[calc(var(--sidebar-active-row)*2.25rem)]',
  sm: 'before:h-7 before:translate-y-[calc(var(--sidebar-active-row)*2rem)]',
}

export function SidebarRoutes({ rows, size = 'default', children }: SidebarRoutesProps) {
  const { pathname } = useLocation()
  const navigate = useNavigate()
  return (
    <SidebarMenu
      {...useSidebarActiveRow(rows, pathname)}
      className={twMerge(
        'before:absolute before:inset-x-0 before:top-0 before:rounded-lg before:bg-marked before:opacity-0',
        'before:transition-[translate,opacity] before:duration-180 data-route-active:before:opacity-100',
        highlight[size],
      )}
    >
      {rows.map(({ title, url, icon: Icon }) => (
        <SidebarMenuItem key={url} className="relative">
          <SidebarMenuButton
            size={size}
            // The smaller rows are never shown without their text.
            tooltip={size === 'default' ? title : undefined}
            isActive={url === pathname}
            aria-current={url === pathname ? 'page' : undefined}
            onClick={() => navigate(url)}
          >
            <Icon />
            {title}
          </SidebarMenuButton>
        </SidebarMenuItem>
      ))}
      {children}
    </SidebarMenu>
  )
}
