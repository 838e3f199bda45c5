/*
 * Renders the file queue held by the fileQueue service and turns the user's actions into commands
 * on it. The items are read as an external store, and the flags for a running, startable or
 * finished queue are derived from them on each render, so they cannot drift from the queue. The
 * component's own state is just the cue that draws the eye to the start button. Added files go
 * into the queue, one button starts or stops the run, and rows can be removed. After these actions
 * the code takes care that the keyboard focus lands on an element that still exists.
 */
import { type MouseEvent, useCallback, useEffect, useId, useRef, useState, useSyncExternalStore } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { twMerge } from 'tailwind-merge'
import { routeOf } from '../../../services/fileTranscription/fileHistory'
import { fileQueue } from '../../../services/fileTranscription/fileQueue'
import { isItemRunning } from '../../../services/fileTranscription/queueItem'
import { hasUserProvidedApiKey } from '../../../services/settings/apiSettings'
import { clearLegacyFileTranscriptionState } from '../../../services/settings/fileTranscriptionSettings'
import { useProviderMode } from '../../hooks/useProviderMode'
import { useSetting } from '../../hooks/useSetting'
import { Page } from '../layout/Page'
import { Badge } from '../ui/Badge'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { focusPageStart } from '../ui/useReturnFocus'
import { FileDropZone } from './FileDropZone'
import { FileListActions } from './FileListActions'
import { OutputLanguageSelect, VerbatimSwitch } from './FileOptions'
import { FileQueueItemRow } from './FileQueueItemRow'
import { FileTranscriptionKeyNotice } from './FileTranscriptionKeyNotice'
import { useFileChoices } from './useFileChoices'

const SUBTITLES = { cloud: 'subtitleCloud', local: 'subtitleLocal', byok: 'subtitleByok' } as const

/** Only shows the queue and passes commands to it, so leaving the page does not stop a run. */
export function FileTranscriptionPage() {
  const { t } = useTranslation('fileTranscription')
  const route = routeOf(useProviderMode())
  const hasKey = useSetting(hasUserProvidedApiKey)
  // React compares the results of getItems by identity. The queue therefore has to hand out the
  // same array until something changes and a new one afterwards, or the page would loop or go
  // stale.
  const items = useSyncExternalStore(fileQueue.subscribe, fileQueue.getItems)
  const choices = useFileChoices(route)
  // Set when the first files arrive in an empty list, cleared when the hop animation ends or the
  // button is pressed.
  const [needsAttention, setNeedsAttention] = useState(false)
  const startButton = useRef<HTMLButtonElement>(null)
  // The heading has tabIndex -1, so code can focus it although the Tab key skips it.
  const listTitle = useRef<HTMLHeadingElement>(null)
  const listTitleId = useId()

  // Must run after useFileChoices: a change of Verbatim would reset the restored files that came from History.
  useEffect(() => {
    // Effects of one component run in the order they are declared, so those inside useFileChoices
    // have already given the queue its language and Verbatim values here.
    clearLegacyFileTranscriptionState()
    void fileQueue.restore()
  }, [])

  function addFiles(files: File[]) {
    // Read before the add, because only the first batch moves the focus. Someone who extends a
    // filled list keeps their place.
    const wasEmpty = items.length === 0
    if (!fileQueue.add(files) || !wasEmpty) return
    // The button has to exist before it can take the focus.
    flushSync(() => setNeedsAttention(true))
    // No start button is rendered when none of the files is ready and no run is active; the list
    // heading takes the focus then.
    const next = startButton.current ?? listTitle.current
    next?.focus()
  }

  // The empty dependency list keeps this callback stable for the rows, so it must ask the queue
  // for the current items; `items` would be stuck at the first render. The focused row vanishes on
  // removal, and with the last one the heading goes too, hence the jump to the page start.
  const remove = useCallback((id: string) => {
    fileQueue.remove(id)
    if (fileQueue.getItems().length) listTitle.current?.focus({ preventScroll: true })
    else focusPageStart()
  }, [])

  // This return has to stay below the hooks, which React needs in the same order on every render.
  if (route === 'byok' && !hasKey) return <FileTranscriptionKeyNotice />

  const readyCount = items.filter(({ status }) => status === 'ready').length
  const finished = items.filter(({ status }) => status === 'done')
  const isBusy = items.some((item) => item.status === 'queued' || isItemRunning(item))
  const canStart = !isBusy && readyCount > 0
  // With one finished file from History and none ready, canStart is false, yet the switch still
  // shows, since changing Verbatim resets such files.
  const offersVerbatim = route !== 'byok' && (canStart || (!isBusy && finished.some((item) => item.fromHistory)))

  // `event.detail` counts rapid clicks: 1 for a single click, 2 for the second of a double click.
  // A press by keyboard gives 0 and passes too.
  function startOrStop(event: MouseEvent) {
    // The second click of a double click would undo the first.
    if (event.detail > 1) return
    // Needed besides onAnimationEnd, which does not fire when reduced motion suppresses the
    // animation.
    setNeedsAttention(false)
    if (!isBusy) return void fileQueue.start()
    fileQueue.stop()
    // The button disappears when no file is left to start.
    listTitle.current?.focus({ preventScroll: true })
  }

  return (
    <Page
      title={t('header.title')}
      description={t(`header.${SUBTITLES[route]}`)}
      help={<Badge variant="secondary">{t('header.beta')}</Badge>}
    >
      {(isBusy || canStart || offersVerbatim) && (
        <div className="-mb-2 flex min-h-11 flex-wrap items-center gap-x-4 gap-y-2">
          {offersVerbatim && <VerbatimSwitch {...choices.verbatim} />}
          {route === 'byok' && canStart && <OutputLanguageSelect {...choices.language} />}
          {(isBusy || canStart) && (
            <Button
              ref={startButton}
              size="lg"
              variant={isBusy ? 'outline' : 'default'}
              onClick={startOrStop}
              onAnimationEnd={() => setNeedsAttention(false)}
              className={twMerge(
                'ml-auto',
                needsAttention && !isBusy && 'motion-safe:animate-[hop_900ms_var(--ease-app)]',
              )}
            >
              {isBusy ? t('queue.stop') : t('queue.start', { count: readyCount })}
            </Button>
          )}
        </div>
      )}
      {items.length > 0 && (
        <Card>
          <div className="flex min-h-16 flex-wrap items-center gap-x-4 gap-y-1 border-b py-2 pr-3 pl-5">
            <div className="mr-auto">
              <h2 ref={listTitle} id={listTitleId} tabIndex={-1} className="text-base font-semibold outline-none">
                {t('queue.count', { count: items.length })}
              </h2>
              {finished.length > 0 && (
                <p className="text-[0.8125rem] text-muted tabular-nums">
                  {t('queue.doneCount', { done: finished.length, total: items.length })}
                </p>
              )}
            </div>
            <FileListActions finished={finished} total={items.length} isBusy={isBusy} />
          </div>
          <ul aria-labelledby={listTitleId} className="divide-y">
            {items.map((item) => (
              <FileQueueItemRow key={item.id} item={item} onRemove={remove} />
            ))}
          </ul>
        </Card>
      )}
      <FileDropZone route={route} compact={items.length > 0} onAddFiles={addFiles} />
    </Page>
  )
}
