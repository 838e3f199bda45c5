/*
 * Shows the region that data is routed through and, in Cloud mode, lets the user change it in a
 * dialog. A single `step` drives the whole course: it opens the dialog, marks it as saving, and
 * ends in an overlay before the page goes to the start. Saving writes the profile first and then
 * passes the setting on; a failure at either point returns to the open dialog with a message.
 */
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { getKeptRegion } from '../../../../services/settings/cloudSettings'
import { sendSettingsUpdate } from '../../../../services/settings/setting'
import { readError } from '../../../../shared/errors'
import { DataRoutingDialog, type DataRoutingRegion } from '../../../components/DataRoutingDialog'
import { isEuRegion } from '../../../components/layout/region'
import { TransitionOverlay } from '../../../components/TransitionOverlay'
import { Badge } from '../../../components/ui/Badge'
import { Button } from '../../../components/ui/Button'
import { SettingsRow } from '../../../components/ui/SettingsRow'
import { handleProfileUpdate } from '../../../runtime/accountProfile'
import { useAuthController } from '../../../runtime/useAuthController'

/**
 * Time for the overlay to be seen before the page changes.
 */
const LEAVE_AFTER_MS = 400

export function DataRoutingRow({ isCloudMode }: { isCloudMode: boolean }) {
  const { t } = useTranslation(['settings', 'providers'])
  const navigate = useNavigate()
  // The profile's region comes first. The kept one steps in when there is no profile or its region
  // is empty, so the badge has something to show without a loaded profile.
  const savedRegion = useAuthController().profile?.region_preference || getKeptRegion()
  const isEu = isEuRegion(savedRegion ?? '')
  // Runs closed, open, saving, saved. A failed save goes from saving back to open, and cancelling
  // goes back to closed.
  const [step, setStep] = useState<'closed' | 'open' | 'saving' | 'saved'>('closed')
  const [error, setError] = useState('')

  useEffect(() => {
    if (step !== 'saved') return
    const timer = setTimeout(() => navigate('/'), LEAVE_AFTER_MS)
    // Leaving the page within the delay cancels the timer, so the user is not pulled to the start
    // page from somewhere else.
    return () => clearTimeout(timer)
  }, [step, navigate])

  async function save({ region }: { region: DataRoutingRegion }) {
    setError('')
    setStep('saving')
    try {
      await handleProfileUpdate({ region_preference: region })
      // Sent only after the profile update has succeeded, so a refused change is not announced as
      // the new preference.
      sendSettingsUpdate('data_routing_preference', region)
      setStep('saved')
    } catch (failure) {
      console.error('Failed to update routing preference', failure)
      // A message from the failure is preferred, such as "Not now" from the backend. The
      // translated text fills in when there is none.
      setError(readError(failure).message || t('providers:errors.routingSaveFailed'))
      setStep('open')
    }
  }

  return (
    <SettingsRow
      label={
        <>
          {t('account.overview.routing')}{' '}
          <Badge variant={isEu ? 'success' : 'secondary'}>
            {t(`account.overview.region.${isEu ? 'eu' : 'global'}`)}
          </Badge>
        </>
      }
      description={t('account.overview.routingHelp')}
    >
      <Button
        variant="outline"
        size="sm"
        disabled={!isCloudMode}
        onClick={() => {
          // Clears the message of an earlier attempt, which would otherwise greet the user when
          // the dialog is opened again.
          setError('')
          setStep('open')
        }}
      >
        {t('account.overview.manageRouting')}
      </Button>
      <DataRoutingDialog
        open={step === 'open' || step === 'saving'}
        initialRegion={savedRegion ?? 'global'}
        defaultAccepted
        descriptionOverride={t('account.overview.routingDescription')}
        submitLabel={t('routingDialog.saveRouting')}
        isSaving={step === 'saving'}
        error={error}
        onSubmit={save}
        onCancel={() => setStep('closed')}
      />
      {step === 'saved' && <TransitionOverlay />}
    </SettingsRow>
  )
}
