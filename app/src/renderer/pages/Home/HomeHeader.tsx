/** The links and the note around Home's heading. A link without a configured address is left out. */
import { CircleHelp, MessageSquare, ShieldCheck } from 'lucide-react'
import { useContext } from 'react'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { DOCS_URL, DONATION_URL, FEEDBACK_WEBHOOK_URL } from '../../../services/config'
import type { ProviderMode } from '../../../shared/providerMode'
import { FeedbackDialogContext } from '../../components/FeedbackDialogContext'
import { buttonClasses } from '../../components/ui/Button'
import { ExternalLink } from '../../components/ui/ExternalLink'

/**
 * twMerge drops classes of the button that clash with the later ones, such as another height or
 * padding. Merely joining the strings would leave the winner to the order of the stylesheet.
 */
const quietButton = twMerge(
  buttonClasses({ variant: 'ghost', size: 'sm' }),
  'h-7 gap-1.5 px-2 text-muted hover:text-text hover:no-underline',
)

/**
 * Feedback is a button and not a link because it opens the dialog from the context, yet it still
 * depends on its configured address. The negative left margin cancels the px-2 of the first item,
 * so that its text lines up with the heading.
 */
export function HomeHeaderLinks() {
  const { t } = useTranslation('homeHeader')
  const { openFeedbackDialog } = useContext(FeedbackDialogContext)
  return (
    <span className="-ml-2 flex flex-wrap gap-1">
      {FEEDBACK_WEBHOOK_URL && (
        <button type="button" className={quietButton} onClick={() => openFeedbackDialog({ category: 'general' })}>
          <MessageSquare />
          {t('shareFeedback')}
        </button>
      )}
      {DOCS_URL && (
        <ExternalLink href={DOCS_URL} className={quietButton}>
          <CircleHelp />
          {t('helpCenter')}
        </ExternalLink>
      )}
    </span>
  )
}

/**
 * 'local' gets the note about its mode, 'bring-your-key' gets the request for support, and other
 * modes get nothing.
 */
export function ServiceModeNote({ mode }: { mode: ProviderMode }) {
  const { t } = useTranslation('homeHeader')
  // Handled before the donation check, because this note has to appear whether or not DONATION_URL
  // is set.
  if (mode === 'local') {
    return (
      <div className="flex items-center gap-2.5 text-xs">
        <ShieldCheck className="size-5 text-success-text" />
        <div>
          <p>
            <span className="text-muted">{t('serviceMode')} · </span>
            <span className="font-medium">{t('localMode')}</span>
          </p>
          <p className="text-muted">{t('localModeDetail')}</p>
        </div>
      </div>
    )
  }
  if (mode !== 'bring-your-key' || !DONATION_URL) return null
  return (
    <p className="text-[0.8125rem] text-muted">
      {t('keepIndependent')} · <ExternalLink href={DONATION_URL}>{t('supportUs')}</ExternalLink>
    </p>
  )
}
