/*
 * A dropdown menu made of Radix parts, styled with the menu classes from `menus`. Radix handles
 * opening, focus and selection, while the wrappers add classes, icons and the portal. Rows share
 * one left column for their indicators, so plain, checkbox and radio rows can be mixed in a menu.
 */
import { Check, ChevronRight, Circle } from 'lucide-react'
import { DropdownMenu as Package } from 'radix-ui'
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'
import { menuClasses, menuItemClasses, menuLabelClasses, menuSeparatorClasses } from './menus'
import { styled } from './styled'

/** Indents the row to line up with rows that have an indicator. */
interface Inset {
  /**
   * Pads the row by 2rem, the same `pl-8` that checkbox and radio rows reserve.
   */
  inset?: boolean
}

export const DropdownMenu = Package.Root
export const DropdownMenuTrigger = Package.Trigger
export const DropdownMenuGroup = Package.Group

/**
 * `sideOffset` stands before the props, so a caller can change the 4px gap.
 */
export const DropdownMenuContent = ({ className, ...props }: ComponentProps<typeof Package.Content>) => (
  <Package.Portal>
    <Package.Content sideOffset={4} {...props} className={twMerge(menuClasses, 'z-50', className)} />
  </Package.Portal>
)

export const DropdownMenuItem = ({ className, inset, ...props }: ComponentProps<typeof Package.Item> & Inset) => (
  <Package.Item {...props} className={twMerge(menuItemClasses, inset && 'pl-8', className)} />
)

export const DropdownMenuCheckboxItem = ({
  className,
  children,
  ...props
}: ComponentProps<typeof Package.CheckboxItem>) => (
  <Package.CheckboxItem {...props} className={twMerge(menuItemClasses, 'pl-8', className)}>
    <Package.ItemIndicator className="absolute left-2">
      <Check />
    </Package.ItemIndicator>
    {children}
  </Package.CheckboxItem>
)

/**
 * The dot is 8px wide and starts at 12px, so its centre lies at 16px, the middle of the 32px
 * padding.
 */
export const DropdownMenuRadioItem = ({ className, children, ...props }: ComponentProps<typeof Package.RadioItem>) => (
  <Package.RadioItem {...props} className={twMerge(menuItemClasses, 'pl-8', className)}>
    <Package.ItemIndicator className="absolute left-3 [&_svg]:size-2">
      <Circle fill="currentColor" />
    </Package.ItemIndicator>
    {children}
  </Package.RadioItem>
)

export const DropdownMenuLabel = ({ className, inset, ...props }: ComponentProps<typeof Package.Label> & Inset) => (
  <Package.Label {...props} className={twMerge(menuLabelClasses, inset && 'pl-8', className)} />
)

/**
 * The open state keeps the row marked while the pointer is in its submenu.
 */
export const DropdownMenuSubTrigger = ({
  className,
  inset,
  children,
  ...props
}: ComponentProps<typeof Package.SubTrigger> & Inset) => (
  <Package.SubTrigger
    {...props}
    className={twMerge(menuItemClasses, 'data-[state=open]:bg-marked', inset && 'pl-8', className)}
  >
    {children}
    <ChevronRight className="ml-auto text-muted" />
  </Package.SubTrigger>
)

/**
 * Unlike `DropdownMenuContent`, this has no portal of its own, so it renders where the caller
 * places it.
 */
export const DropdownMenuSubContent = styled(Package.SubContent, `${menuClasses} z-50`)
export const DropdownMenuSeparator = styled(Package.Separator, menuSeparatorClasses)
