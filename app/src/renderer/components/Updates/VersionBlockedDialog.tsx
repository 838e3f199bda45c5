/*
 * Shows a dialog over the app while the running version is blocked, with the ways out as buttons:
 * the updater's action, a download link, the website and quitting. The parent alone decides
 * through `open` whether it is visible, and the dialog reports no wish to close. Links go through
 * `openExternalLink`, while updating and quitting are left to the functions passed in.
 */
import { useTranslation } from 'react-i18next'
import { UPDATE_LINK_TEXT, type UpdateLink } from '../../../services/releases/updateLinks'
import { productAddresses } from '../../../shared/serviceAddresses'
import {
  AlertDialog,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogHeader,
  AlertDialogTitle,
} from '../ui/AlertDialog'
import { Button } from '../ui/Button'
import type { UpdaterPrimaryAction } from './useAppUpdater'
import { openExternalLink } from './versionNotice'

export interface VersionBlockedDialogProps {
  open: boolean
  /**
   * If empty, a general translated text takes its place.
   */
  message: string
  links?: UpdateLink[]
  /**
   * Without it, the download link becomes the prominent button.
   */
  primaryAction?: UpdaterPrimaryAction
  onQuit: () => void
}

/** The user cannot close it: it closes when the policy allows this version again. */
export function VersionBlockedDialog({ open, message, links = [], primaryAction, onQuit }: VersionBlockedDialogProps) {
  const { t } = useTranslation('updates')
  // Only the first link gets a button. With an empty list `link` is undefined and the button is
  // left out.
  const [link] = links
  // The default text is a marker to be translated, while any other text is shown as it came. If
  // the text is empty, the button gets a general label that depends on whether there is an update
  // button above it.
  const linkText = link?.text === UPDATE_LINK_TEXT ? t('updateLink') : link?.text
  const { website } = productAddresses
  return (
    <AlertDialog open={open}>
      <AlertDialogContent className="max-w-sm" onOpenAutoFocus={focusPanel}>
        <AlertDialogHeader>
          <AlertDialogTitle>{t('title.blocked')}</AlertDialogTitle>
          <AlertDialogDescription>{message || t('blockedMessage')}</AlertDialogDescription>
          {primaryAction?.hint && <p className="text-[0.8125rem] text-muted">{primaryAction.hint}</p>}
        </AlertDialogHeader>
        <div className="flex flex-col gap-2">
          {primaryAction && (
            <Button disabled={primaryAction.disabled} onClick={primaryAction.onClick} className="tabular-nums">
              {primaryAction.label}
            </Button>
          )}
          {link && (
            <Button variant={primaryAction ? 'outline' : 'default'} onClick={() => openExternalLink(link.url)}>
              {linkText || t(primaryAction ? 'downloadManually' : 'downloadUpdate')}
            </Button>
          )}
          {website && (
            <Button variant="outline" onClick={() => openExternalLink(website)}>
              {t('visitWebsite')}
            </Button>
          )}
          <Button variant="outline" onClick={onQuit}>
            {t('exit')}
          </Button>
        </div>
      </AlertDialogContent>
    </AlertDialog>
  )
}

/** The kit would focus a Cancel button, and there is none. No other button either: the dialog can open while the user types. */
function focusPanel(event: Event): void {
  // Has to be prevented first, or the dialog would move the focus on to a button. The target is
  // the panel itself, so the focus still gets inside the dialog.
  event.preventDefault()
  if (event.target instanceof HTMLElement) event.target.focus()
}
