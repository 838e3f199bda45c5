/*
 * Renders one text model in the settings card, with its radio button, main action, speed test and
 * the outcome of what was last done. The model's status says what is on disk or being downloaded,
 * while the hook's activity for the same id says what this page is doing or has failed at, and the
 * row combines the two. Actions go back through the hook, except removal, which is passed up to
 * the parent so that it can ask first.
 */
import { Info } from 'lucide-react'
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import type { LocalLlmDescription } from '../../../shared/localLlm'
import { formatGigabytes } from '../../i18n/formatByteSize'
import { uiLocale } from '../../i18n/uiLocale'
import { Badge } from '../ui/Badge'
import { Button } from '../ui/Button'
import { HelpPopover } from '../ui/HelpPopover'
import { RadioGroupItem } from '../ui/RadioGroup'
import { DownloadBar, PausedDownloadBar, percentOf } from './DownloadBar'
import { ModelAlert, ModelDownloadErrorNotice } from './ModelDownloadErrorNotice'
import type { LocalLlmState, TextModelActivity } from './useLocalLlm'

/**
 * Maps model ids to translation keys under 'profiles'. A model whose id is not listed here is
 * shown by its own label.
 */
const LOCAL_TEXT_MODEL_PROFILES: Record<string, 'compact' | 'small' | 'medium' | 'large'> = {
  'qwen2.5-1.5b-instruct-q4km': 'compact',
  'qwen3.5-2b-q4km': 'small',
  'qwen3-4b-q4km': 'medium',
  'gemma-4-e2b-it-qat-q4': 'large',
}

/** A model as the user knows it. The size is in decimal gigabytes, as its publisher states it. */
export interface ShownModel {
  id: string
  /**
   * The translated profile name, or the model's label if it has no profile.
   */
  name: string
  size: string
}

export const useTextModelTexts = () => useTranslation('settings', { keyPrefix: 'localActions.model' })

/**
 * onRemove only requests the removal. The parent deletes the model after a confirmation.
 */
interface TextModelRowProps {
  model: LocalLlmDescription
  llm: LocalLlmState
  onRemove: (model: ShownModel) => void
}

export function TextModelRow({ model, llm, onRemove }: TextModelRowProps) {
  const { t } = useTextModelTexts()
  const { t: shared } = useTranslation('settings', { keyPrefix: 'localModels' })
  // Ties the name's label to the radio button, so that clicking the name selects the model. The
  // radio is rendered only once the model is installed.
  const radioId = useId()
  // The minimum memory is compared with model.ramGiB at the end of the row. Falling short shows a
  // warning but disables nothing.
  const { id, status, minRamGiB: ram } = model
  const profile = LOCAL_TEXT_MODEL_PROFILES[id]
  const name = profile ? t(`profiles.${profile}`) : model.label
  // Dividing by 1e9 gives decimal gigabytes: 2,500,000,000 bytes become 2.5.
  const size = formatGigabytes(model.sizeBytes / 1e9)
  // A model has no entry until something is done with it, and the empty object lets its fields
  // read as undefined.
  const activity = llm.activities[id] ?? {}
  const isInstalled = status.state === 'installed'
  // The active id alone is not enough, because it can name a model that is not installed.
  const isActive = isInstalled && id === llm.activeModelId
  // An operation locks just its own row, but a selection in progress locks all of them, since
  // isSelecting covers the whole list.
  const isBusy = Boolean(activity.running) || llm.isSelecting

  /** One button for all three states, so that it keeps the keyboard focus. */
  function mainAction() {
    // Not disabled by isBusy: the row's own download is what makes it busy, so cancelling would be
    // impossible.
    if (status.state === 'downloading') return { children: shared('cancelDownload'), onClick: () => llm.cancel(id) }
    if (status.state === 'installed') {
      // Passes on the name and size as shown here, for the confirmation dialog.
      const onClick = () => onRemove({ id, name, size })
      return { children: shared('remove'), 'aria-label': t('removeModel', { name }), disabled: isBusy, onClick }
    }
    // The two returns above leave only 'not-installed', the state that carries partialBytes.
    const isPaused = status.partialBytes > 0
    return {
      children: isPaused ? t('resume') : t('download', { size }),
      'aria-label': isPaused ? t('resumeModel', { name }) : t('downloadModel', { name, size }),
      disabled: isBusy,
      // Resuming and starting afresh are the same call. Only the wording differs.
      onClick: () => llm.download(id),
    }
  }

  // The test button is also disabled while another model is being tested, because isTesting covers
  // the whole list. The main button stays available during a test.
  return (
    <div className={`grid grid-cols-[1rem_minmax(0,1fr)] gap-x-3 px-5 py-3 ${isActive ? 'bg-accent/6' : ''}`}>
      <div className="pt-1">
        {isInstalled && (
          <RadioGroupItem id={radioId} value={id} disabled={isBusy} aria-label={t('useModel', { name })} />
        )}
      </div>
      <div className="grid gap-2">
        <div className="flex items-center gap-4">
          <div className="grid grow">
            <div className="flex flex-wrap items-center gap-x-1">
              <label htmlFor={radioId} className="font-medium">
                {name}
              </label>
              <HelpPopover label={t('details', { name })} icon={Info} contentClassName="max-w-80 gap-1">
                <p className="font-medium">{model.label}</p>
                {model.license && <p className="text-muted">{t('license', { license: model.license })}</p>}
                <p className="text-muted">{t('speedHelp')}</p>
              </HelpPopover>
              {isActive && <Badge>{t('active')}</Badge>}
              {isInstalled && !isActive && <Badge variant="secondary">{shared('states.installed')}</Badge>}
            </div>
            <p className="text-[0.8125rem] text-muted">{t('requirements', { size, ram })}</p>
          </div>
          <div className="flex gap-2">
            {isInstalled && (
              <Button
                variant="ghost"
                size="sm"
                aria-label={t('testModel', { name })}
                disabled={isBusy || llm.isTesting}
                onClick={() => llm.benchmark(id)}
              >
                {t(activity.speedTest === 'running' ? 'testing' : 'test')}
              </Button>
            )}
            <Button variant="outline" size="sm" {...mainAction()} />
          </div>
        </div>
        <Outcomes model={model} name={name} {...activity} />
        {model.ramGiB < ram && <p className="text-xs text-warning-text">{t('memory', { ram })}</p>}
      </div>
    </div>
  )
}

/** The download's progress, the speed test's result and the last failure. */
function Outcomes({
  model,
  name,
  failure,
  speedTest,
}: { model: LocalLlmDescription; name: string } & TextModelActivity) {
  const { t } = useTextModelTexts()
  const { status } = model
  // Saved bytes are zero in the other states, so the paused bar does not appear next to a running
  // download.
  const saved = { savedBytes: status.state === 'not-installed' ? status.partialBytes : 0, totalBytes: model.sizeBytes }
  const percent = status.state === 'downloading' ? percentOf(status.receivedBytes, status.totalBytes) : 0
  // The 'running' marker is a string, and the "in" checks below would throw on a string, so it is
  // dropped here.
  const result = speedTest === 'running' ? undefined : speedTest
  // A rewrite of 1234 ms is shown as 1.2 seconds in an English locale, and one of exactly 2000 ms
  // as 2.0.
  const oneDecimal = new Intl.NumberFormat(uiLocale(), { minimumFractionDigits: 1, maximumFractionDigits: 1 })
  // After a failed download the notice reports the saved bytes, so the paused bar gives way to it.
  // A failed removal or selection leaves that bar in place and adds a general alert.
  return (
    <>
      {status.state === 'downloading' && (
        <DownloadBar
          label={name}
          percent={percent}
          caption={status.phase === 'verifying' ? t('verifying') : t('downloading', { percent })}
        />
      )}
      {result && 'rewriteMs' in result && (
        <p role="status" className="text-[0.8125rem] tabular-nums">
          {t('testResult', {
            seconds: oneDecimal.format(result.rewriteMs / 1000),
            rating: t(`rating.${result.rating ?? 'ok'}`),
          })}
        </p>
      )}
      {result && 'message' in result && <ModelAlert details={result.message}>{t('testFailed')}</ModelAlert>}
      {saved.savedBytes > 0 && !failure?.isDownload && <PausedDownloadBar label={name} {...saved} />}
      {failure?.isDownload && <ModelDownloadErrorNotice error={failure.text} {...saved} />}
      {failure && !failure.isDownload && <ModelAlert details={failure.text}>{t('operationError')}</ModelAlert>}
    </>
  )
}
