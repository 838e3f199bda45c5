/*
 * Shows the settings section for encrypted sync, either as an offer to turn it on or as the status
 * and controls while it is on. The status comes from a store outside React, and the on/off setting
 * picks the view. Both views and the dialog share one flow object: a button in a view opens a
 * step, and the dialog carries it on from there.
 */
import { Lock } from 'lucide-react'
import { useId, useSyncExternalStore } from 'react'
import { getStorageNamespace } from '../../../services/settings/storageNamespace'
import { getSyncStatus, setHistorySyncEnabled, syncNow } from '../../../services/sync/desktopSync'
import { isHistorySyncEnabled, isSyncEnabled } from '../../../services/sync/syncSwitches'
import { on } from '../../../services/windowEvents'
import type { SyncStatus } from '../../../shared/sync/syncStatus'
import { useSetting } from '../../hooks/useSetting'
import { uiLocale } from '../../i18n/uiLocale'
import { Button } from '../ui/Button'
import { Separator } from '../ui/Separator'
import { SettingsRow } from '../ui/SettingsRow'
import { SettingsSection } from '../ui/SettingsSection'
import { Switch } from '../ui/Switch'
import { SyncDialog } from './SyncDialog'
import { type SyncFlow, useSyncFlow } from './useSyncFlow'
import { useSyncTexts } from './useSyncTexts'

/**
 * Defined outside the component because useSyncExternalStore subscribes anew whenever it is handed
 * a different function. What `on` returns is passed back to React as the unsubscribe function.
 */
const onStatusChange = (listener: () => void) => on('e2ee-sync-status', listener)

/** An open dialog, and the recovery key in it, never pass to another account. */
export const EncryptedSyncSection = () => <AccountSync key={useSetting(getStorageNamespace)} />

function AccountSync() {
  const { t } = useSyncTexts()
  const flow = useSyncFlow()
  // React compares snapshots by identity, so getSyncStatus has to return the same object until the
  // status changes; a fresh object per call would make it render without end.
  const status = useSyncExternalStore(onStatusChange, getSyncStatus)
  // The flow is held above this choice, so the dialog and the recovery key in it survive the swap
  // from OffView to OnView when sync gets turned on.
  const View = useSetting(isSyncEnabled) ? OnView : OffView
  return (
    <SettingsSection title={t('title')} tooltip={[t('description'), t('tooltip')]} tooltipDocs="core/sync">
      <View flow={flow} status={status} />
      <SyncDialog flow={flow} />
    </SettingsSection>
  )
}

interface ViewProps {
  flow: SyncFlow
  status: SyncStatus
}

function OffView({ flow, status }: ViewProps) {
  const { t, errorText } = useSyncTexts()
  // An open dialog shows the failure itself, in StepForm. Here it matters for `begin`, which fails
  // before any dialog opens. It takes precedence over status.error and is shown in the danger
  // colour, while a status error alone stays muted.
  const failure = flow.isOpen ? null : flow.failure
  return (
    <div className="grid justify-items-start gap-3">
      <p className="text-[0.8125rem] text-muted">{t('description')}</p>
      {/* A disabled button would lose the focus, and the dialog could not return it. */}
      <Button
        size="sm"
        className="aria-disabled:opacity-50"
        aria-disabled={flow.isBusy}
        onClick={flow.isBusy ? undefined : flow.begin}
      >
        <Lock aria-hidden />
        {t('turnOn')}
      </Button>
      {(failure || status.error) && (
        <p role="alert" className={`text-[0.8125rem] ${failure ? 'text-danger-text' : 'text-muted'}`}>
          {errorText(failure ?? status.error)}
        </p>
      )}
    </div>
  )
}

function OnView({ flow, status }: ViewProps) {
  const { t } = useSyncTexts()
  const switchId = useId()
  // The switch shows the stored setting, not a local copy, so it moves once setHistorySyncEnabled
  // has changed what isHistorySyncEnabled reads.
  const isHistoryOn = useSetting(isHistorySyncEnabled)
  return (
    <>
      <SettingsRow label={<StatusLine status={status} />}>
        {status.state === 'needs-recovery-key' ? (
          <Button size="sm" onClick={() => flow.open('connect')}>
            {t('enterRecoveryKey')}
          </Button>
        ) : (
          <Button variant="outline" size="sm" disabled={status.state === 'syncing'} onClick={() => syncNow()}>
            {t('syncNow')}
          </Button>
        )}
        <Button variant="outline" size="sm" onClick={() => flow.open('turn-off')}>
          {t('turnOff')}
        </Button>
      </SettingsRow>
      <Separator />
      <SettingsRow label={t('historySwitch')} description={t('historyHint')} htmlFor={switchId}>
        <Switch id={switchId} checked={isHistoryOn} onCheckedChange={setHistorySyncEnabled} />
      </SettingsRow>
    </>
  )
}

const STATUS_COLOURS: Partial<Record<SyncStatus['state'], string>> = {
  error: 'text-danger-text',
  'needs-recovery-key': 'text-warning-text',
}

function StatusLine({ status: { state, error, lastSyncedAt } }: { status: SyncStatus }) {
  const { t, errorText } = useSyncTexts()
  // Any state not named here falls through to the last sync time; without one, as before a first
  // sync, the text is the plain "on".
  function text() {
    if (state === 'syncing') return t('status.syncing')
    if (state === 'error') return t('status.error', { reason: errorText(error) })
    if (state === 'needs-recovery-key') return t('status.needsRecoveryKey')
    return lastSyncedAt
      ? t('status.lastSynced', { time: new Date(lastSyncedAt).toLocaleString(uiLocale()) })
      : t('status.on')
  }
  return (
    <p role="status" className={`font-normal tabular-nums ${STATUS_COLOURS[state] ?? ''}`}>
      {text()}
    </p>
  )
}
