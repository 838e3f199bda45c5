/*
 * Asks for confirmation before the switch to the user's own API key, with links to the policies
 * that apply. It holds no state and performs no switch: the parent opens it, runs the switch on
 * `onConfirm` and passes progress and failure back as props. A reason that blocks the switch and
 * an error from an earlier attempt have separate places, so both can show at once.
 */
import { useTranslation } from 'react-i18next'
import { ownKeyPolicyAddresses } from '../../../shared/serviceAddresses'
import { Alert } from '../../components/ui/Alert'
import { Button } from '../../components/ui/Button'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../components/ui/Dialog'
import { ExternalLink } from '../../components/ui/ExternalLink'

/**
 * Each name serves twice, as a key of `ownKeyPolicyAddresses` and as the end of a translation key,
 * so a new entry needs both. `as const` keeps the literal types that these lookups rely on.
 */
const POLICIES = ['openaiTerms', 'openaiPrivacy', 'googleTerms', 'googlePrivacy'] as const

interface OwnKeyDialogProps {
  open: boolean
  /**
   * Disables both footer buttons while the switch runs and changes the label of the confirming
   * one.
   */
  isSwitching: boolean
  /** Disables the switch and says why. */
  blockedMessage: string
  /**
   * An empty string means no error and renders nothing.
   */
  error: string
  onConfirm: () => void
  /**
   * Called by the cancel button and by the dialog's own ways of closing. As `open` is controlled,
   * the dialog disappears only when the parent changes that prop.
   */
  onClose: () => void
}

export function OwnKeyDialog({ open, isSwitching, blockedMessage, error, onConfirm, onClose }: OwnKeyDialogProps) {
  const { t } = useTranslation('providers')
  return (
    <Dialog open={open} onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('byokDialog.title')}</DialogTitle>
          <DialogDescription>{t('byokDialog.description')}</DialogDescription>
        </DialogHeader>
        <div className="grid gap-3 rounded-xl bg-marked p-4 text-[0.8125rem]">
          <p>{t('byokDialog.disclaimer')}</p>
          <div className="grid grid-cols-2 justify-items-start gap-x-4 gap-y-1">
            {POLICIES.map((policy) => (
              <ExternalLink key={policy} href={ownKeyPolicyAddresses[policy]}>
                {t(`byokDialog.links.${policy}`)}
              </ExternalLink>
            ))}
          </div>
        </div>
        {blockedMessage && (
          <p role="status" className="text-[0.8125rem] text-warning-text">
            {blockedMessage}
          </p>
        )}
        {error && <Alert variant="destructive">{error}</Alert>}
        <DialogFooter>
          <Button variant="outline" disabled={isSwitching} onClick={onClose}>
            {t('common.cancel')}
          </Button>
          <Button disabled={isSwitching || blockedMessage !== ''} onClick={onConfirm}>
            {t(isSwitching ? 'byokDialog.switching' : 'byokDialog.confirm')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
