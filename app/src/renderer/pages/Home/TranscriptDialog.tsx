/*
 * Shows one entry's time and full text in a dialog, with the same buttons as its row plus one to
 * close it. Whether it is open is the caller's state: the dialog only reports through onClose. The
 * text scrolls in its own box, so the title and buttons stay in view.
 */
import { X } from 'lucide-react'
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '../../components/ui/Dialog'
import { IconButton } from '../../components/ui/IconButton'
import { formatTranscriptTime, textToShow } from './recentTranscripts'
import { TranscriptButtons, type TranscriptButtonsProps } from './TranscriptButtons'

interface TranscriptDialogProps extends TranscriptButtonsProps {
  open: boolean
  /**
   * Serves both the close button and the Dialog's own change event. It takes no argument, so each
   * change the Dialog reports is treated as a request to close.
   */
  onClose: () => void
}

/** An entry's full text, as it was when the dialog opened. */
export function TranscriptDialog({ open, onClose, ...buttons }: TranscriptDialogProps) {
  const { t } = useTranslation(['homeRecentTranscripts', 'common'])
  const title = useRef<HTMLHeadingElement>(null)
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent
        className="flex max-w-2xl flex-col"
        onOpenAutoFocus={(event) => {
          // A focused button would open its tooltip.
          event.preventDefault()
          // With the default focus prevented, focus has to be placed by hand. The heading's
          // tabIndex of -1 lets a script focus it without making it a Tab stop.
          title.current?.focus()
        }}
      >
        <div className="flex items-start justify-between gap-4">
          <DialogHeader className="text-left">
            <DialogTitle ref={title} tabIndex={-1}>
              {t('dialogTitle')}
            </DialogTitle>
            <DialogDescription>{t('dialogDescription')}</DialogDescription>
          </DialogHeader>
          <div className="-mr-2 flex gap-0.5">
            <TranscriptButtons {...buttons} tooltipSide="bottom" />
            <IconButton label={t('common:close')} tooltipSide="bottom" onClick={onClose}>
              <X />
            </IconButton>
          </div>
        </div>
        <div
          // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll a long text.
          tabIndex={0}
          className="max-h-96 min-h-0 overflow-y-auto rounded-xl border p-4 focus-visible:border-accent"
        >
          <p className="mb-1.5 text-xs text-muted tabular-nums">
            {formatTranscriptTime(buttons.entry.timestamp, false)}
          </p>
          <p className="whitespace-pre-wrap wrap-anywhere select-text">{textToShow(buttons.entry)}</p>
        </div>
      </DialogContent>
    </Dialog>
  )
}
