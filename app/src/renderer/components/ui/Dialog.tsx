/*
 * A dialog assembled from Radix parts and the shared dialog classes. `DialogContent` brings its
 * own portal and overlay, so a caller nests it directly in `Dialog` and passes the header, title
 * and footer as children. One `motion` flag switches the animations of the overlay and the panel
 * together.
 */
import { Dialog as Package } from 'radix-ui'
import type { ComponentProps } from 'react'
import { twMerge } from 'tailwind-merge'
import { dialogFooterClasses, dialogOverlayClasses, dialogPanelClasses } from './dialogs'
import { styled } from './styled'
import { useReturnFocus } from './useReturnFocus'

interface Motion {
  /** Turn off for a dialog that replaces another. */
  motion?: boolean
}

export const Dialog = Package.Root
const DialogPortal = Package.Portal
export const DialogClose = Package.Close

const DialogOverlay = ({ motion = true, className, ...props }: ComponentProps<typeof Package.Overlay> & Motion) => (
  <Package.Overlay
    {...props}
    className={twMerge(
      dialogOverlayClasses,
      motion && 'data-[state=closed]:animate-fade-out data-[state=open]:animate-fade-in',
      className,
    )}
  />
)

interface ContentProps extends ComponentProps<typeof Package.Content>, Motion {
  overlayClassName?: string
}

/**
 * `useReturnFocus` receives the caller's props and its result is spread after them, so its value
 * wins where both set the same prop. `max-w-lg` precedes `className`, so a caller's `max-w-2xl`
 * replaces it.
 */
export const DialogContent = ({ className, overlayClassName, motion = true, ...props }: ContentProps) => (
  <DialogPortal>
    <DialogOverlay motion={motion} className={overlayClassName} />
    <Package.Content
      {...props}
      {...useReturnFocus(props)}
      className={twMerge(
        dialogPanelClasses,
        'max-w-lg',
        motion && 'data-[state=closed]:animate-shrink data-[state=open]:animate-grow',
        className,
      )}
    />
  </DialogPortal>
)

export const DialogHeader = styled('div', 'flex flex-col gap-1.5 text-center sm:text-left')
export const DialogFooter = styled('div', dialogFooterClasses)
export const DialogTitle = styled(Package.Title, 'text-lg font-semibold tracking-tight')
export const DialogDescription = styled(Package.Description, 'text-muted')
