/*
 * Shows the settings card for the on-device speech model, built from the one state object that
 * useLocalModel returns. The hook's state picks the badge, the button's label and its action,
 * while the saved bytes and error texts decide which bar or alert follows the row. Download and
 * cancel go straight to the hook, but removal first opens a dialog, whose open flag is the only
 * state kept here.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { formatByteSize } from '../../i18n/formatByteSize'
import { Badge } from '../ui/Badge'
import { Button } from '../ui/Button'
import { ConfirmDialog } from '../ui/ConfirmDialog'
import { SettingsRow } from '../ui/SettingsRow'
import { SettingsSection } from '../ui/SettingsSection'
import { Skeleton } from '../ui/Skeleton'
import { PausedDownloadBar, SpeechDownloadBar } from './DownloadBar'
import { ModelAlert, ModelDownloadErrorNotice } from './ModelDownloadErrorNotice'
import { useLocalModel } from './useLocalModel'

/** Outside Local mode it shows only an installed model, so that its space can be freed. */
export function LocalSpeechModelSection({ isLocalActive }: { isLocalActive: boolean }) {
  const { t } = useTranslation('settings', { keyPrefix: 'localModels' })
  const speech = useLocalModel()
  const [isConfirming, setConfirming] = useState(false)
  const { model, state, isInstalled, partialBytes, error, downloadError } = speech
  // Stays below the hooks, since React needs the same hooks to run on each render. Before the
  // first status read isInstalled is false, so outside Local mode not even the skeleton appears.
  if (!isLocalActive && !isInstalled) return null

  // A failed download is left out because it gets its own notice further down. The hook's error
  // holds the text of either kind.
  const failure = error && !downloadError && <ModelAlert details={error}>{t('error')}</ModelAlert>
  // The model is undefined until its status has been read. If that read fails, the alert takes the
  // skeleton's place.
  if (!model || !state) {
    return <SettingsSection title={t('title')}>{failure || <Skeleton className="h-10" />}</SettingsSection>
  }

  // Blockers matter only for a download that has yet to start, so a model that is already
  // installed can still be removed.
  const blockers = state === 'not-installed' ? model.hardware.blockers : []
  // An installed model shows the space it takes up. In the other two states the size is that of
  // the archive to download.
  const size = formatByteSize(isInstalled ? model.installedSizeBytes : model.archiveSizeBytes)
  // Shared by the paused bar and the download error notice.
  const saved = { savedBytes: partialBytes, totalBytes: model.archiveSizeBytes }
  // One button for all three, so that it keeps the keyboard focus.
  const { label, ...action } = {
    installed: { label: t('remove'), disabled: speech.isRemoving, onClick: () => setConfirming(true) },
    downloading: { label: t('cancelDownload'), disabled: speech.isExtracting, onClick: speech.cancelDownload },
    'not-installed': {
      label: t(partialBytes > 0 ? 'resume' : 'download'),
      disabled: blockers.length > 0,
      onClick: speech.download,
    },
  }[state]

  // The hook reports partial bytes only for a model that is not installed, so the paused bar and
  // the running one do not appear together. After a failed download the notice states the saved
  // bytes itself, and the paused bar is hidden.
  return (
    <SettingsSection title={t('title')} tooltip={t('tooltip')} className="gap-3">
      <SettingsRow
        label={
          <>
            {t('dictation')}
            <Badge variant={isInstalled ? 'success' : 'secondary'}>{t(`states.${state}`)}</Badge>
          </>
        }
        description={t('modelSummary', { name: model.label, languages: model.languages.length, size })}
      >
        <Button size="sm" variant={state === 'not-installed' ? 'default' : 'outline'} {...action}>
          {label}
        </Button>
      </SettingsRow>
      {state === 'downloading' && <SpeechDownloadBar label={t('title')} progress={speech.progress} />}
      {partialBytes > 0 && !downloadError && <PausedDownloadBar label={t('title')} {...saved} />}
      {blockers.map((blocker) => (
        <ModelAlert key={blocker}>{t(`blockers.${blocker}`)}</ModelAlert>
      ))}
      {downloadError && <ModelDownloadErrorNotice error={downloadError} {...saved} />}
      {failure}
      <ConfirmDialog
        destructive
        open={isConfirming}
        title={t('removeDialog.title')}
        message={t(isLocalActive ? 'removeDialog.messageActive' : 'removeDialog.message', {
          size: formatByteSize(model.installedSizeBytes),
        })}
        confirmText={t('removeDialog.confirm')}
        cancelText={t('removeDialog.cancel')}
        onClose={() => setConfirming(false)}
        onConfirm={speech.remove}
      />
    </SettingsSection>
  )
}
