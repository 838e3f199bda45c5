/*
 * Builds the app's sidebar from a container, a toggle button, an edge rail and layout pieces. They
 * share the state of `useSidebarState`: `isMobile` picks the layout, `state` sets the width beside
 * the page, and `openMobile` shows or hides the version over the page. The trigger and the rail
 * both go through `toggleSidebar`.
 */
import { PanelLeft } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { Button } from './Button'
import { useSidebarState } from './SidebarProvider'
import { styled } from './styled'

/**
 * Shared by the width, the backdrop and the sliding panel, so that they move in step.
 */
const slide = 'duration-180 ease-in-out'

/** The window's left column. It collapses to a strip of icons, and on a narrow window it slides in over the page. */
export const Sidebar = (props: ComponentProps<'div'>) =>
  useSidebarState().isMobile ? <SidebarOverPage {...props} /> : <SidebarBesidePage {...props} />

/**
 * The `nav` is fixed and takes no room in the layout, so the empty `div` before it reserves its
 * space. Both get the same `width` classes; if they differed, the page would overlap the sidebar
 * or leave a gap.
 */
function SidebarBesidePage({ className, ...props }: ComponentProps<'div'>) {
  const { state } = useSidebarState()
  const isCollapsed = state === 'collapsed'
  const width = twMerge('transition-[width]', slide, isCollapsed ? 'w-(--sidebar-width-icon)' : 'w-(--sidebar-width)')
  return (
    <div data-state={state} data-collapsible={isCollapsed ? 'icon' : ''}>
      <div className={twMerge('h-full', width)} />
      <nav
        data-sidebar="sidebar"
        {...props}
        className={twMerge('fixed inset-y-0 left-0 z-10 flex flex-col border-r bg-surface/55', width, className)}
      />
    </div>
  )
}

/**
 * The panel stays mounted when closed, so that it can slide out as well as in. `inert` then keeps
 * its links out of the tab order. The backdrop is a button for the pointer alone, hidden from the
 * keyboard and from screen readers.
 */
function SidebarOverPage({ className, ...props }: ComponentProps<'div'>) {
  const { openMobile, setOpenMobile } = useSidebarState()
  return (
    <>
      <button
        type="button"
        tabIndex={-1}
        aria-hidden
        onClick={() => setOpenMobile(false)}
        className={twMerge(
          'fixed inset-0 z-50 bg-black/80 transition-opacity',
          slide,
          !openMobile && 'pointer-events-none opacity-0',
        )}
      />
      <nav
        data-sidebar="sidebar"
        inert={!openMobile}
        {...props}
        className={twMerge(
          'fixed inset-y-0 left-0 z-50 flex w-72 flex-col border-r bg-surface transition-transform',
          slide,
          !openMobile && '-translate-x-full',
          className,
        )}
      />
    </>
  )
}

export function SidebarTrigger({ onClick, className, ...props }: ComponentProps<typeof Button>) {
  const { toggleSidebar } = useSidebarState()
  const { t } = useTranslation('settings')
  return (
    <Button
      data-sidebar="trigger"
      variant="ghost"
      size="icon"
      {...props}
      className={twMerge('size-8', className)}
      onClick={(event) => {
        // The caller's handler runs in addition to the toggle, and cannot cancel it with
        // `preventDefault`.
        onClick?.(event)
        toggleSidebar()
      }}
    >
      <PanelLeft />
      <span className="sr-only">{t('tooltips.toggleSidebar')}</span>
    </Button>
  )
}

/** A clickable strip along the sidebar's edge. */
export function SidebarRail({ className, ...props }: ComponentProps<'button'>) {
  const { state, toggleSidebar } = useSidebarState()
  const { t } = useTranslation('settings')
  const label = t('tooltips.toggleSidebar')
  // `onClick` stands before the props, so a caller's handler replaces the toggle here, unlike in
  // `SidebarTrigger`.
  return (
    <button
      type="button"
      data-sidebar="rail"
      tabIndex={-1}
      aria-label={label}
      title={label}
      onClick={toggleSidebar}
      {...props}
      className={twMerge(
        'absolute inset-y-0 -right-2 hidden w-4 transition-colors after:absolute after:inset-y-0 after:left-1/2 after:w-px hover:after:bg-accent/60 sm:block',
        state === 'expanded' ? 'cursor-w-resize' : 'cursor-e-resize',
        className,
      )}
    />
  )
}

/**
 * `Block` is created once per piece, outside the returned component. Created during rendering, it
 * would be a new component type each time, and React would remount everything inside it.
 */
const piece = (name: string, classes: string) => {
  const Block = styled('div', classes)
  return (props: ComponentProps<'div'>) => <Block data-sidebar={name} {...props} />
}

export const SidebarHeader = piece('header', 'flex flex-col p-2')
/**
 * `min-h-0` lets this part shrink below the height of its content, so it scrolls while the header
 * and footer stay in view.
 */
export const SidebarContent = piece(
  'content',
  'custom-scrollbar flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto px-2 py-1 icons-only:overflow-hidden',
)
export const SidebarFooter = piece('footer', 'flex flex-col gap-1 p-2')
export const SidebarGroup = piece('group', 'flex flex-col')
export const SidebarGroupContent = piece('group-content', '')
/**
 * The negative margin equals the label's height of 2rem, so with icons only it fades out and takes
 * up no space.
 */
export const SidebarGroupLabel = piece(
  'group-label',
  'flex h-8 items-center truncate px-2 text-xs font-medium text-muted transition-[margin,opacity] duration-180 icons-only:-mt-8 icons-only:opacity-0',
)
