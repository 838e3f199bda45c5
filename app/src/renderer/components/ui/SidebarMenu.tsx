import type { ComponentProps, MouseEvent } from 'react'
import { twMerge } from 'tailwind-merge'
import { useSidebarState } from './SidebarProvider'
import { Tooltip, TooltipContent, TooltipTrigger } from './Tooltip'

export const SidebarMenu = ({ className, ...props }: ComponentProps<'ul'>) => (
  <ul data-sidebar="menu" {...props} className={twMerge('relative flex flex-col gap-1', className)} />
)

export const SidebarMenuItem = (props: ComponentProps<'li'>) => <li data-sidebar="menu-item" {...props} />

const sizes = { default: 'h-8', sm: 'h-7' }

interface MenuButtonProps extends ComponentProps<'button'> {
  isActive?: boolean
  size?: keyof typeof sizes
  /** Shown while the sidebar is collapsed to icons. */
  tooltip?: string
}

export function SidebarMenuButton({
  isActive,
  size = 'default',
  tooltip,
  className,
  onClick,
  ...props
}: MenuButtonProps) {
  const { state, isMobile } = useSidebarState()

  function click(event: MouseEvent<HTMLButtonElement>) {
    onClick?.(event)
    // Keyboard activation keeps the focus, so that the user can continue from here.
    if (event.detail > 0) event.currentTarget.blur()
  }
  const button = (
    <button
      type="button"
      data-sidebar="menu-button"
      data-active={isActive || undefined}
      {...props}
      onClick={click}
      className={twMerge(
        'app-button flex w-full items-center gap-2.5 overflow-hidden rounded-lg px-2 text-left whitespace-nowrap text-muted select-none hover:text-text',
        'disabled:pointer-events-none disabled:opacity-50 data-active:font-medium data-active:text-text [&_svg]:size-4 [&_svg]:shrink-0',
        sizes[size],
        className,
      )}
    />
  )
  if (!tooltip) return button
  return (
    <Tooltip>
      <TooltipTrigger asChild>{button}</TooltipTrigger>
      <TooltipContent side="right" sideOffset={10} hidden={state === 'expanded' || isMobile}>
        {tooltip}
      </TooltipContent>
    </Tooltip>
  )
}
