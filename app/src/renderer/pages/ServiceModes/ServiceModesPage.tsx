/*
 * Shows a card for each service mode and the dialog that the chosen mode needs before the switch.
 * `useServiceModes` holds the open dialog, the error and the progress, and this page passes them
 * on, so that a card's click leads to a dialog and its confirmation back to the hook. A running
 * dictation blocks the cards and also a dialog that is already open.
 */
import { ArrowLeft } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Link } from 'react-router'
import { getProviderCapabilities } from '../../../services/providers'
import { DataRoutingDialog } from '../../components/DataRoutingDialog'
import { LocalSetupDialog } from '../../components/LocalModels/LocalSetupDialog'
import { Page } from '../../components/layout/Page'
import { buttonClasses } from '../../components/ui/Button'
import { OwnKeyDialog } from './OwnKeyDialog'
import { ServiceModeCard } from './ServiceModeCard'
import { useDictationBusy } from './useDictationBusy'
import { useServiceModes } from './useServiceModes'

export function ServiceModesPage() {
  const { t } = useTranslation('providers')
  const modes = useServiceModes()
  const { dialog, error, isApplying, closeDialog } = modes
  // Used for display and for disabling buttons. A recording can still start after this render,
  // which is why `runServiceModeSwitch` asks again before and after it gets its claim.
  const isBusy = useDictationBusy()
  // The empty string stands for not blocked: `OwnKeyDialog` compares against it to enable its
  // confirm button, so it must not become undefined.
  const busyMessage = isBusy ? t('page.dictationBusy') : ''
  // Narrows the dialog to its Cloud form, which makes `region` and `isFromLocal` available. Coming
  // from Local mode, the routing dialog gets its own description and button text; otherwise
  // undefined leaves the defaults in place.
  const routing = dialog?.mode === 'cloud' ? dialog : undefined

  // The dialogs stay mounted, and as each compares the one `dialog.mode` with a different value,
  // no two can be open together. The local setup dialog has a single message slot, so the busy
  // text goes before an error there, while the other two receive both. The status paragraph is
  // kept even when empty, so that screen readers announce text that appears in it.
  return (
    <Page title={t('page.title')} description={t('page.helpTooltip')}>
      <div className="grid gap-3">
        {getProviderCapabilities().map((entry) => (
          <ServiceModeCard
            key={entry.id}
            entry={entry}
            isCurrent={entry.id === modes.currentMode}
            isBlocked={isBusy || isApplying}
            onSelect={() => modes.selectServiceMode(entry.id)}
          />
        ))}
      </div>
      <div className="flex flex-wrap items-center justify-between gap-4">
        <Link to="/settings?tab=account" className={buttonClasses({ variant: 'outline' })}>
          <ArrowLeft />
          {t('page.backToAccount')}
        </Link>
        <p role="status" className={`text-[0.8125rem] ${isBusy ? 'text-warning-text' : 'text-muted'}`}>
          {busyMessage || (isApplying && t('transitions.applying'))}
        </p>
      </div>

      <DataRoutingDialog
        open={routing !== undefined}
        initialRegion={routing?.region ?? ''}
        descriptionOverride={routing?.isFromLocal ? t('localToCloud.description') : undefined}
        submitLabel={routing?.isFromLocal ? t('localToCloud.confirm') : undefined}
        submitBlockedMessage={busyMessage}
        isSaving={isApplying}
        error={error}
        onSubmit={modes.submitDataRouting}
        onCancel={closeDialog}
      />
      <LocalSetupDialog
        open={dialog?.mode === 'local'}
        switchBlocked={isBusy || isApplying}
        switchMessage={busyMessage || error}
        onEnable={modes.switchToLocal}
        onClose={closeDialog}
      />
      <OwnKeyDialog
        open={dialog?.mode === 'bring-your-key'}
        isSwitching={isApplying}
        blockedMessage={busyMessage}
        error={error}
        onConfirm={modes.switchToOwnKey}
        onClose={closeDialog}
      />
    </Page>
  )
}
