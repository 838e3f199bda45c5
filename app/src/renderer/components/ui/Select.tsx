/*
 * A select field built on Radix, whose trigger looks like the other fields and whose list looks
 * like a menu. `Select` holds the value, the trigger shows it through `SelectValue`, and the items
 * in `SelectContent` change it. The content adds the portal, the viewport and the scroll buttons
 * itself, so callers pass just the items, labels and separators.
 */
import { Check, ChevronDown, ChevronUp } from 'lucide-react'
import { Select as Package } from 'radix-ui'
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'
import { fieldClasses } from './fields'
import { menuClasses, menuItemClasses, menuLabelClasses, menuSeparatorClasses } from './menus'
import { styled } from './styled'

export const Select = Package.Root
export const SelectValue = Package.Value

/**
 * `SelectValue` renders a span, which is clamped to one line so that a long choice cannot outgrow
 * the fixed height. The chevron is added here, after the children.
 */
export const SelectTrigger = ({ className, children, ...props }: ComponentProps<typeof Package.Trigger>) => (
  <Package.Trigger
    {...props}
    className={twMerge(
      fieldClasses,
      'flex h-9 items-center justify-between gap-2 text-left data-placeholder:text-muted [&>span]:line-clamp-1',
      className,
    )}
  >
    {children}
    <Package.Icon asChild>
      <ChevronDown className="size-4 shrink-0 text-muted" />
    </Package.Icon>
  </Package.Trigger>
)

/** On the top layer, because a select can open inside any dialog. */
export const SelectContent = ({
  className,
  children,
  position = 'popper',
  ...props
}: ComponentProps<typeof Package.Content>) => (
  <Package.Portal>
    <Package.Content
      sideOffset={4}
      collisionPadding={8}
      {...props}
      position={position}
      className={twMerge(
        menuClasses,
        'z-2000 max-h-[min(24rem,var(--radix-select-content-available-height,24rem))]',
        position === 'popper' && 'min-w-[max(8rem,var(--radix-select-trigger-width))]',
        className,
      )}
    >
      <SelectScrollUpButton />
      <Package.Viewport>{children}</Package.Viewport>
      <SelectScrollDownButton />
    </Package.Content>
  </Package.Portal>
)

const scrollButtonClasses = 'flex justify-center py-1 text-muted [&_svg]:size-4'

/**
 * Radix mounts this while there is more to see above. `SelectContent` can use it before its
 * definition, because the name is first read on rendering, after the module has loaded.
 */
const SelectScrollUpButton = ({ className, ...props }: ComponentProps<typeof Package.ScrollUpButton>) => (
  <Package.ScrollUpButton {...props} className={twMerge(scrollButtonClasses, className)}>
    <ChevronUp />
  </Package.ScrollUpButton>
)

const SelectScrollDownButton = ({ className, ...props }: ComponentProps<typeof Package.ScrollDownButton>) => (
  <Package.ScrollDownButton {...props} className={twMerge(scrollButtonClasses, className)}>
    <ChevronDown />
  </Package.ScrollDownButton>
)

/**
 * Radix copies what is inside `ItemText` into the trigger, so the check mark stays outside it. The
 * mark sits on the right, in the space that `pr-8` reserves.
 */
export const SelectItem = ({ className, children, ...props }: ComponentProps<typeof Package.Item>) => (
  <Package.Item {...props} className={twMerge(menuItemClasses, 'pr-8', className)}>
    <Package.ItemText>{children}</Package.ItemText>
    <Package.ItemIndicator className="absolute right-2">
      <Check />
    </Package.ItemIndicator>
  </Package.Item>
)

export const SelectLabel = styled(Package.Label, menuLabelClasses)
export const SelectSeparator = styled(Package.Separator, menuSeparatorClasses)
