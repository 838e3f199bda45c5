/*
 * Gives the Radix alert dialog the application's look and makes it grow out of the control that
 * opened it. When the panel mounts, its ref callback measures the focused element, sets the
 * panel's transform origin and passes the panel on to the caller's ref. This depends on the
 * callback running before the focus moves into the dialog.
 */
import { AlertDialog as Package } from 'radix-ui'
import { type ComponentProps, type Ref, useCallback } from 'react'
import { twMerge } from 'tailwind-merge'
import { type ButtonLook, buttonClasses } from './Button'
import { dialogFooterClasses, dialogOverlayClasses, dialogPanelClasses } from './dialogs'
import { styled } from './styled'
import { useReturnFocus } from './useReturnFocus'

export const AlertDialog = Package.Root
const AlertDialogPortal = Package.Portal

const AlertDialogOverlay = styled(
  Package.Overlay,
  `${dialogOverlayClasses} app-dialog-overlay data-[state=closed]:animate-fade-out data-[state=open]:animate-fade-in`,
)

export function AlertDialogContent({ className, ref, ...props }: ComponentProps<typeof Package.Content>) {
  // A stable callback, so that it runs once when the dialog mounts and not on every render.
  const attach = useCallback(
    (dialog: HTMLDivElement | null) => {
      if (dialog) growFromFocus(dialog)
      // Returning the result lets React run a cleanup function that the caller's ref may supply.
      return handOn(ref, dialog)
    },
    [ref],
  )
  return (
    <AlertDialogPortal>
      <AlertDialogOverlay />
      <Package.Content
        {...props}
        {...useReturnFocus(props)}
        ref={attach}
        className={twMerge(
          dialogPanelClasses,
          'app-dialog max-w-md data-[state=closed]:animate-shrink data-[state=open]:animate-grow',
          className,
        )}
      />
    </AlertDialogPortal>
  )
}

/** Makes the dialog grow out of the control that opened it, which still has the focus. */
function growFromFocus(dialog: HTMLElement): void {
  const opener = document.activeElement
  const from = opener?.getBoundingClientRect()
  // These sizes ignore CSS transforms, so a scale animation on the panel doesn't distort them.
  const { offsetWidth: width, offsetHeight: height } = dialog
  // Without a focused control of visible size, the origin stays as the styles define it.
  if (!from || opener === document.body || !(from.width || from.height) || !width || !height) return
  // Assumes a panel centred in the window. With a window 1000 wide, a panel 400 wide and an opener
  // centred at 100, x is 100 − 300 = −200, left of the panel's edge.
  const x = from.x + from.width / 2 - (window.innerWidth - width) / 2
  const y = from.y + from.height / 2 - (window.innerHeight - height) / 2
  dialog.style.transformOrigin = `${Math.round(x)}px ${Math.round(y)}px`
}

function handOn<Element>(ref: Ref<Element> | undefined, element: Element | null) {
  if (typeof ref === 'function') return ref(element)
  if (ref) ref.current = element
}

export const AlertDialogHeader = styled('div', 'flex flex-col gap-1.5 text-left')
export const AlertDialogFooter = styled('div', dialogFooterClasses)
export const AlertDialogTitle = styled(Package.Title, 'text-base font-semibold text-balance')
export const AlertDialogDescription = styled(Package.Description, 'text-muted wrap-anywhere')

export const AlertDialogAction = ({
  variant,
  className,
  ...props
}: ComponentProps<typeof Package.Action> & Pick<ButtonLook, 'variant'>) => (
  <Package.Action {...props} className={twMerge(buttonClasses({ variant }), className)} />
)

export const AlertDialogCancel = styled(Package.Cancel, buttonClasses({ variant: 'outline' }))
