/*
 * Asks where the account's data is to be processed, and lets the choice be submitted only once the
 * terms and the privacy policy are both accepted. The exported component passes `open` to the
 * dialog and everything else to the form, which holds the chosen region and both ticks in its own
 * state. Props only seed that state when the form mounts, so changing them later does not reset
 * it. Saving, errors and reasons to block come from the caller, who also has to close the dialog
 * after `onSubmit` or `onCancel`.
 */
import { TriangleAlert } from 'lucide-react'
import { useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { LegalLink } from './LegalLink'
import { isEuRegion } from './layout/region'
import { Alert } from './ui/Alert'
import { Badge } from './ui/Badge'
import { Button } from './ui/Button'
import { CheckboxField } from './ui/CheckboxField'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from './ui/Dialog'
import { RadioGroup, RadioGroupItem } from './ui/RadioGroup'
import { Separator } from './ui/Separator'

/**
 * Feeds both the type and the radio buttons, in this order. A further region also needs its title
 * and description under `options` in the translations.
 */
const DATA_ROUTING_REGIONS = ['eu', 'global'] as const
export type DataRoutingRegion = (typeof DATA_ROUTING_REGIONS)[number]

interface RoutingFormProps {
  /** In the form stored in the profile. */
  initialRegion: string
  /** Whether both boxes start ticked. */
  defaultAccepted?: boolean
  /**
   * An empty string counts as absent here and in `submitLabel`, and the translated default is
   * shown.
   */
  descriptionOverride?: string
  submitLabel?: string
  /** Disables the submit button and says why. */
  submitBlockedMessage?: string
  /**
   * Disables both buttons, so a save under way can be neither repeated nor cancelled, and changes
   * the submit label.
   */
  isSaving?: boolean
  /**
   * Shown above the buttons without disabling them, so the user can submit again.
   */
  error?: string
  /**
   * Carries the region alone: the button cannot be pressed without both ticks, so acceptance is
   * implied.
   */
  onSubmit: (choice: { region: DataRoutingRegion }) => void
  onCancel: () => void
}

/** Where the managed cloud processes the account's data. Only its buttons close it. */
export const DataRoutingDialog = ({ open, ...form }: RoutingFormProps & { open: boolean }) => (
  <Dialog open={open}>
    <DialogContent>
      <RoutingForm {...form} />
    </DialogContent>
  </Dialog>
)

function RoutingForm(props: RoutingFormProps) {
  const { initialRegion, defaultAccepted = false, isSaving, error, submitBlockedMessage } = props
  const { t } = useTranslation('settings', { keyPrefix: 'routingDialog' })
  // Prefixes the ids that link each label to its radio button, which keeps them unique on a page
  // with several forms.
  const id = useId()
  // Reduces the stored region to one of the two choices; whatever `isEuRegion` does not accept
  // starts as "global".
  const [region, setRegion] = useState<DataRoutingRegion>(isEuRegion(initialRegion) ? 'eu' : 'global')
  const [acceptsTerms, setAcceptsTerms] = useState(defaultAccepted)
  const [acceptsPrivacy, setAcceptsPrivacy] = useState(defaultAccepted)
  // Any non-empty `submitBlockedMessage` blocks the button, even with both boxes ticked.
  const canSubmit = acceptsTerms && acceptsPrivacy && !isSaving && !submitBlockedMessage

  return (
    <>
      <DialogHeader>
        <DialogTitle className="flex items-center gap-2">
          <TriangleAlert className="size-5 shrink-0 text-warning-text" />
          {t('title')}
        </DialogTitle>
        <DialogDescription>{props.descriptionOverride || t('description')}</DialogDescription>
      </DialogHeader>
      <RadioGroup
        aria-label={t('title')}
        className="gap-2"
        value={region}
        onValueChange={(chosen) => setRegion(chosen as DataRoutingRegion)}
      >
        {DATA_ROUTING_REGIONS.map((option) => (
          <label
            key={option}
            htmlFor={`${id}-${option}`}
            className="flex items-center gap-3 rounded-xl border px-4 py-3 transition-colors hover:bg-marked has-data-[state=checked]:border-accent has-data-[state=checked]:bg-accent/6"
          >
            <RadioGroupItem id={`${id}-${option}`} value={option} />
            <span className="grid grow">
              <span className="font-medium">{t(`options.${option}.title`)}</span>
              <span className="text-[0.8125rem] text-muted">{t(`options.${option}.description`)}</span>
            </span>
            {option === 'eu' && <Badge variant="success">{t('options.eu.badge')}</Badge>}
          </label>
        ))}
      </RadioGroup>
      <Separator />
      <div className="grid gap-2.5">
        <CheckboxField checked={acceptsTerms} onChange={setAcceptsTerms}>
          {t('acceptTermsPrefix')} <LegalLink path="terms">{t('termsLink')}</LegalLink>
          {t('acceptTermsSuffix')}
        </CheckboxField>
        <CheckboxField checked={acceptsPrivacy} onChange={setAcceptsPrivacy}>
          {t('acceptPrivacyPrefix')} <LegalLink path="privacy">{t('privacyLink')}</LegalLink>
          {t('acceptPrivacySuffix')}
        </CheckboxField>
      </div>
      {submitBlockedMessage && (
        <p role="status" className="text-[0.8125rem] text-warning-text">
          {submitBlockedMessage}
        </p>
      )}
      {error && <Alert variant="destructive">{error}</Alert>}
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={props.onCancel}>
          {t('cancel')}
        </Button>
        <Button disabled={!canSubmit} onClick={() => props.onSubmit({ region })}>
          {isSaving ? t('saving') : props.submitLabel || t('continueCloud')}
        </Button>
      </DialogFooter>
    </>
  )
}
