/*
 * Leads the user into Local mode within one dialog. The speech model is required: it is downloaded
 * first if it is missing, and only then is onEnable called. The switch itself belongs to the
 * parent, which reports a block or a failure back through switchMessage. A text model is optional;
 * while none is ready, a note offers to enable Local mode and go on to the Models tab. The rest of
 * the content, from blockers to progress and errors, follows from the state of the speech model.
 */
import { Download } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { formatByteSize } from '../../i18n/formatByteSize'
import { Button } from '../ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '../ui/Dialog'
import { SpeechDownloadBar } from './DownloadBar'
import { ModelAlert, ModelDownloadErrorNotice } from './ModelDownloadErrorNotice'
import { parseModelDownloadError } from './modelDownloadError'
import { MODELS_TAB } from './modelsTab'
import { useLocalLlm } from './useLocalLlm'
import { type LocalModelState, useLocalModel } from './useLocalModel'

interface LocalSetupDialogProps {
  open: boolean
  onClose: () => void
  /** Switches to Local mode, and closes the dialog when that succeeded. */
  onEnable: (options: { destination?: string }) => void
  /**
   * Disables both start buttons, even if the model is already installed.
   */
  switchBlocked: boolean
  /** Why the switch is blocked, or why it failed. */
  switchMessage: string
}

/** Downloads the speech model, then turns Local mode on. */
export function LocalSetupDialog({ open, onClose, onEnable, switchBlocked, switchMessage }: LocalSetupDialogProps) {
  const { t } = useTranslation('providers', { keyPrefix: 'localSetup' })
  const speech = useLocalModel({ enabled: open })
  const { isReady: hasTextModel } = useLocalLlm({ enabled: open })
  const { model, isInstalled, partialBytes, error, downloadError } = speech
  const isDownloading = speech.state === 'downloading'
  // Hardware limits matter only before a download. An installed model has none to show, so a disk
  // that has filled up since does not prevent turning Local mode on.
  const blockers = isInstalled || isDownloading ? [] : (model?.hardware.blockers ?? [])
  // Another try would end in the same way.
  const isUnverifiable = parseModelDownloadError(downloadError)?.kind === 'unpinned'
  // Until the model's details have arrived there is nothing to start, so a missing model blocks as
  // well.
  const cannotStart = switchBlocked || !model || isDownloading || blockers.length > 0 || isUnverifiable

  // An installed model skips the download. Otherwise a canceled or failed download gives a falsy
  // result, and the dialog stays open without a switch. The main button calls this through an
  // arrow function, which keeps the click event from being taken as the destination.
  async function turnOn(destination?: string): Promise<void> {
    if (isInstalled || (await speech.download())) onEnable({ destination })
  }

  // A request to close is ignored while a download runs, so Escape cannot hide it. The user has to
  // cancel first, and that button is disabled during unpacking.
  return (
    <Dialog open={open} onOpenChange={() => isDownloading || onClose()}>
      <DialogContent className="max-w-xl">
        <DialogHeader>
          <DialogTitle>{t('title')}</DialogTitle>
          <DialogDescription>{t('description')}</DialogDescription>
        </DialogHeader>
        {model && speech.state === 'not-installed' && (
          <p className="flex items-center gap-2 font-medium">
            <Download className="size-4 text-accent-text" />
            {t('downloadSize', { size: formatByteSize(model.archiveSizeBytes) })}
          </p>
        )}
        {blockers.map((blocker) => (
          <ModelAlert key={blocker}>
            {t(`blockers.${blocker}`, { needed: formatByteSize(model?.hardware.requiredDiskBytes) })}
          </ModelAlert>
        ))}
        {isDownloading && <SpeechDownloadBar label={t('title')} progress={speech.progress} />}
        {!hasTextModel && !isDownloading && (
          <div className="flex items-center justify-between gap-4 rounded-xl bg-marked px-4 py-3 text-[0.8125rem]">
            <p>{t('textModelNote')}</p>
            <Button variant="outline" size="sm" disabled={cannotStart} onClick={() => turnOn(MODELS_TAB)}>
              {t('chooseTextModel')}
            </Button>
          </div>
        )}
        {model && downloadError && !isDownloading && (
          <ModelDownloadErrorNotice error={error} savedBytes={partialBytes} totalBytes={model.archiveSizeBytes} />
        )}
        {error && !downloadError && !isDownloading && <ModelAlert details={error}>{t('downloadFailed')}</ModelAlert>}
        {switchMessage && (
          <p role="status" className="text-[0.8125rem] text-warning-text">
            {switchMessage}
          </p>
        )}
        <DialogFooter>
          <Button
            variant="outline"
            disabled={speech.isExtracting}
            onClick={isDownloading ? speech.cancelDownload : onClose}
          >
            {t(isDownloading ? 'cancelDownload' : 'cancel')}
          </Button>
          <Button disabled={cannotStart} onClick={() => turnOn()}>
            {t(isUnverifiable ? 'downloadAndEnable' : primaryLabel(speech))}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

/**
 * The order matters: a connection that broke after 100 MB leaves both an error and saved bytes,
 * and must offer to resume. "Retry" remains for errors with nothing saved. The caller skips this
 * function for a model that cannot be verified, so no label promises another try.
 */
function primaryLabel({ isInstalled, partialBytes, error }: LocalModelState) {
  if (isInstalled) return 'enable'
  if (partialBytes > 0) return 'resumeAndEnable'
  return error ? 'retry' : 'downloadAndEnable'
}
