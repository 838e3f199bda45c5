/*
 * Shows the feedback form in a dialog and posts what was entered as JSON to a configured address.
 * The dialog component holds the message and email, while the form inside it holds the topic, the
 * follow-up choice and the sending step. That split decides what outlasts a closed dialog. On
 * submit the form moves from 'writing' to 'sending' and then either closes with a toast or shows
 * 'failed', from where it can be sent again.
 */
import { type FormEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { FEEDBACK_WEBHOOK_URL } from '../../services/config'
import { Button } from './ui/Button'
import { Checkbox } from './ui/Checkbox'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from './ui/Dialog'
import { Input } from './ui/Input'
import { Label } from './ui/Label'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from './ui/Select'
import { Textarea } from './ui/Textarea'

/**
 * The single source for the FeedbackCategory type, the items of the select and the check on
 * categories that arrive from the tray menu. A new entry also needs a text under `categories`.
 */
export const FEEDBACK_CATEGORIES = ['general', 'feature', 'bug', 'support'] as const
/**
 * Thirty seconds. After that the request is aborted, which makes fetch reject and the form show
 * its failure.
 */
const LONGEST_SENDING_MS = 30_000
export type FeedbackCategory = (typeof FEEDBACK_CATEGORIES)[number]

interface FeedbackDialogProps {
  open: boolean
  initialCategory: FeedbackCategory
  defaultEmail: string
  onOpenChange: (open: boolean) => void
}

export function FeedbackDialog({ open, initialCategory, defaultEmail, onOpenChange }: FeedbackDialogProps) {
  const { t } = useTranslation('homeHeader')
  // Only the first render's value seeds the state below, so a changed defaultEmail does not reach
  // text already held. FeedbackDialogProvider therefore remounts the dialog when the email
  // changes.
  const empty = { message: '', email: defaultEmail }
  // Kept while the dialog is closed by Escape or a click beside it, which may be a slip.
  const [typed, setTyped] = useState(empty)
  // Runs after a successful send and on Cancel, and discards the text. Escape and a click outside
  // go straight to onOpenChange instead, which leaves it in place.
  function close() {
    setTyped(empty)
    onOpenChange(false)
  }
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('feedbackDialog.title')}</DialogTitle>
          <DialogDescription>{t('feedbackDialog.description')}</DialogDescription>
        </DialogHeader>
        <FeedbackForm initialCategory={initialCategory} typed={typed} onType={setTyped} onClose={close} />
      </DialogContent>
    </Dialog>
  )
}

interface TypedFeedback {
  message: string
  email: string
}

interface FeedbackFormProps {
  initialCategory: FeedbackCategory
  typed: TypedFeedback
  onType: (typed: TypedFeedback) => void
  onClose: () => void
}

/** Mounted only while the dialog is open, so that everything but what was typed resets each time. */
function FeedbackForm({ initialCategory, typed, onType, onClose }: FeedbackFormProps) {
  const { t } = useTranslation('homeHeader', { keyPrefix: 'feedbackDialog' })
  // Taken from the prop at mount, so each opening starts with the category it was asked for. The
  // cast in the select's handler holds because its items come from FEEDBACK_CATEGORIES.
  const [category, setCategory] = useState(initialCategory)
  const { message, email } = typed
  const [allowFollowUp, setAllowFollowUp] = useState(true)
  // Only 'sending' disables the submit button, so after 'failed' the same text can be sent again.
  // Typing does not clear the failure; the next submit does.
  const [step, setStep] = useState<'writing' | 'sending' | 'failed'>('writing')

  async function submit(event: FormEvent) {
    event.preventDefault()
    setStep('sending')
    try {
      // Trimmed only for sending, so the fields keep what was typed. A message of blanks gets past
      // the browser's `required` check, which is why the send button also tests the trimmed text:
      // '  ' becomes '' and keeps it disabled.
      await sendFeedback({ category, message: message.trim(), email: email.trim(), allowFollowUp })
      toast.success(t('sent'))
      // Comes last because it clears the text, which has to survive a failed attempt.
      onClose()
    } catch (error) {
      console.error('Failed to send feedback', error)
      setStep('failed')
    }
  }
  return (
    <form onSubmit={submit} className="grid gap-4">
      <div className="grid gap-1.5">
        <Label htmlFor="feedback-topic">{t('topic')}</Label>
        <Select value={category} onValueChange={(value) => setCategory(value as FeedbackCategory)}>
          <SelectTrigger id="feedback-topic">
            <SelectValue placeholder={t('topicPlaceholder')} />
          </SelectTrigger>
          <SelectContent>
            {FEEDBACK_CATEGORIES.map((each) => (
              <SelectItem key={each} value={each}>
                {t(`categories.${each}`)}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
      </div>
      <div className="grid gap-1.5">
        <Label htmlFor="feedback-message">{t('message')}</Label>
        <Textarea
          id="feedback-message"
          required
          rows={5}
          placeholder={t('messagePlaceholder')}
          aria-describedby="feedback-message-hint"
          value={message}
          onChange={(event) => onType({ ...typed, message: event.target.value })}
        />
        <p id="feedback-message-hint" className="text-xs text-muted">
          {t('messageHint')}
        </p>
      </div>
      <div className="grid gap-1.5">
        <Label htmlFor="feedback-email">{t('email')}</Label>
        <Input
          id="feedback-email"
          type="email"
          value={email}
          onChange={(event) => onType({ ...typed, email: event.target.value })}
        />
      </div>
      <div className="flex gap-2.5">
        <Checkbox
          id="feedback-follow-up"
          className="mt-0.5"
          checked={allowFollowUp}
          onCheckedChange={(checked) => setAllowFollowUp(checked === true)}
        />
        <div className="grid gap-0.5">
          <Label htmlFor="feedback-follow-up">{t('followUp')}</Label>
          <p className="text-xs text-muted">{t('followUpHint')}</p>
        </div>
      </div>
      {step === 'failed' && (
        <p role="alert" className="text-danger-text">
          {t('failed')}
        </p>
      )}
      <DialogFooter>
        <Button variant="outline" onClick={onClose}>
          {t('cancel')}
        </Button>
        <Button type="submit" disabled={step === 'sending' || !message.trim()}>
          {step === 'sending' ? t('sending') : t('send')}
        </Button>
      </DialogFooter>
    </form>
  )
}

interface Feedback extends TypedFeedback {
  category: FeedbackCategory
  allowFollowUp: boolean
}

/**
 * Resolves only for a successful answer; everything else throws, and the form's submit turns that
 * into the 'failed' step.
 */
async function sendFeedback(feedback: Feedback): Promise<void> {
  // An empty URL would post to the page itself and look like a success.
  if (!FEEDBACK_WEBHOOK_URL) throw new Error('No address for feedback is configured')
  const answer = await fetch(FEEDBACK_WEBHOOK_URL, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(feedback),
    signal: AbortSignal.timeout(LONGEST_SENDING_MS),
  })
  // fetch rejects on network errors but not on error statuses: a 500 resolves with `ok` false and
  // would pass for a success without this line.
  if (!answer.ok) throw new Error(`Feedback was answered with status ${answer.status}`)
}
