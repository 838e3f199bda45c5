/*
 * Asks users who bring their own key for a donation, in a card with a dialog that explains the
 * reasons. Both the card and the dialog have a button that leads to `donate`, which opens the
 * donation page through the desktop bridge.
 */
import { HeartHandshake } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { DONATION_URL } from '../../../../services/config'
import { Button } from '../../../components/ui/Button'
import { Card, CardTitle } from '../../../components/ui/Card'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../../components/ui/Dialog'

/** Shows nothing where the deployment has no donation page. */
export function ByokSupportCard() {
  const { t } = useTranslation('settings', { keyPrefix: 'account' })
  const [isDialogOpen, setDialogOpen] = useState(false)
  // This return must stay below the hooks, since React needs them to run in the same order on each
  // render.
  if (!DONATION_URL) return null

  function donate() {
    // The call may come from the dialog or straight from the card. Closing a dialog that is not
    // open changes nothing, so one handler serves both.
    setDialogOpen(false)
    // Opening is asynchronous and nothing waits for it. The catch keeps a failure from becoming an
    // unhandled rejection: it goes to the console, and the card stays usable.
    window.desktopAPI.shell
      .openExternal(DONATION_URL)
      .catch((error) => console.error('Failed to open Vudedir support', error))
  }

  return (
    <Card className="flex flex-wrap items-center gap-3 px-5 py-4">
      <span className="grid size-10 place-content-center rounded-full bg-accent/12 text-accent-text">
        <HeartHandshake className="size-5" />
      </span>
      <CardTitle className="grow">{t('byok.title')}</CardTitle>
      <Button variant="ghost" size="sm" onClick={() => setDialogOpen(true)}>
        {t('byok.whyHelp')}
      </Button>
      <Button size="sm" onClick={donate}>
        {t('byok.supportUs')}
      </Button>
      <Dialog open={isDialogOpen} onOpenChange={setDialogOpen}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>{t('dialogs.donation.title')}</DialogTitle>
            <DialogDescription>{t('dialogs.donation.description')}</DialogDescription>
          </DialogHeader>
          <ul className="grid list-disc gap-1.5 pl-5">
            {(['features', 'support', 'infra'] as const).map((item) => (
              <li key={item}>{t(`dialogs.donation.items.${item}`)}</li>
            ))}
          </ul>
          <DialogFooter>
            <Button variant="outline" onClick={() => setDialogOpen(false)}>
              {t('dialogs.donation.later')}
            </Button>
            <Button onClick={donate}>{t('dialogs.donation.supportButton')}</Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </Card>
  )
}
