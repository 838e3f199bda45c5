/*
 * Keeps the list of text models and a record of what this page does with each one. The overview
 * comes from the desktop bridge, through full reads and progress events, while the activities are
 * written only by note. Download, remove and select all pass through run, which blocks overlapping
 * work, stores a failure and rereads the status; speed tests and cancels go around it.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import type { LocalLlmBenchmark, LocalLlmOverview } from '../../../shared/localLlm'
import { failureText, isCancel, isNetworkDownloadError } from './modelDownloadError'
import { useBackOnline } from './useBackOnline'

type Operation = 'download' | 'remove' | 'select'

/** What this page has done with one model. */
export interface TextModelActivity {
  running?: Operation
  /**
   * isDownload decides whether the row shows the download notice or the general alert.
   */
  failure?: { text: string; isDownload: boolean }
  speedTest?: 'running' | LocalLlmBenchmark | { message: string }
}

export type LocalLlmState = ReturnType<typeof useLocalLlm>

/**
 * The active id may belong to a model that is not installed, so both conditions are checked.
 */
export const isActiveModelInstalled = ({ models, activeModelId }: LocalLlmOverview): boolean =>
  models.some(({ id, status }) => id === activeModelId && status.state === 'installed')

/** The on-device text models and what a page can do with them. While not enabled, it reads and follows nothing. */
export function useLocalLlm({ enabled = true } = {}) {
  const { localLlm } = window.desktopAPI
  const [overview, setOverview] = useState<LocalLlmOverview>()
  const [listError, setListError] = useState('')
  const [activities, setActivities] = useState<Record<string, TextModelActivity>>({})
  // Also kept in a ref, because a second click can arrive before the next render.
  const latest = useRef(activities)

  const refresh = useCallback(async () => {
    try {
      setOverview(await localLlm.getStatus())
      setListError('')
    } catch (error) {
      // The last overview is kept, so a failed reread does not empty the list.
      setListError(failureText(error))
    }
  }, [localLlm])

  useEffect(() => {
    if (!enabled) return
    void refresh()
    // A status change triggers a full read, while a progress event replaces the status of one
    // model. Progress that arrives before the first read is dropped, as there is no list to patch
    // yet.
    const subscriptions = [
      localLlm.onStatusChanged(refresh),
      localLlm.onDownloadProgress(({ id, ...status }) =>
        setOverview(
          (known) => known && { ...known, models: known.models.map((it) => (it.id === id ? { ...it, status } : it)) },
        ),
      ),
    ]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
    }
  }, [enabled, localLlm, refresh])

  // Merges the change into the model's entry, so fields left out keep their value and a field
  // given as undefined is cleared. The ref is updated first, so the next call sees the change
  // before React renders.
  function note(id: string, change: TextModelActivity): void {
    latest.current = { ...latest.current, [id]: { ...latest.current[id], ...change } }
    setActivities(latest.current)
  }

  async function run(operation: Operation, id: string, request: (id: string) => Promise<unknown>): Promise<void> {
    // Two models can download at once, but nothing starts while a selection is running. A refused
    // request ends silently.
    if (latest.current[id]?.running || isSelecting(latest.current)) return
    // A new attempt clears the old failure. Removing a model also discards its speed test result.
    note(id, { running: operation, failure: undefined, ...(operation === 'remove' && { speedTest: undefined }) })
    try {
      await request(id)
    } catch (error) {
      // A cancel was asked for, so it is not recorded as a failure.
      if (!isCancel(error)) note(id, { failure: { text: failureText(error), isDownload: operation === 'download' } })
    }
    // The status is reread before the lock is released. The other way round, the buttons would
    // briefly be enabled with the old state.
    await refresh()
    note(id, { running: undefined })
  }

  async function benchmark(id: string): Promise<void> {
    // One speed test at a time across all models. It does not set running, so it does not hold
    // back the other operations.
    if (isTesting(latest.current)) return
    note(id, { speedTest: 'running' })
    note(id, { speedTest: await localLlm.benchmark(id).catch((error) => ({ message: failureText(error) })) })
  }

  const download = (id: string) => run('download', id, localLlm.downloadModel)
  // Retries the models whose last failure was a network one, which works because the stored text
  // still has its code. The retry clears that failure.
  useBackOnline(() => {
    for (const [id, { failure }] of Object.entries(activities)) {
      if (isNetworkDownloadError(failure?.text)) void download(id)
    }
  })

  return {
    models: overview?.models ?? [],
    activeModelId: overview?.activeModelId,
    /** Whether the active model is installed; undefined until that is known. */
    isReady: overview && isActiveModelInstalled(overview),
    listError,
    activities,
    isSelecting: isSelecting(activities),
    isTesting: isTesting(activities),
    download,
    remove: (id: string) => run('remove', id, localLlm.deleteModel),
    select: (id: string) => run('select', id, localLlm.selectModel),
    // Does not go through run, which would refuse it while the download to be cancelled is still
    // marked as running.
    cancel: (id: string) =>
      localLlm
        .cancelDownload(id)
        .catch((error) => note(id, { failure: { text: failureText(error), isDownload: false } })),
    benchmark,
  }
}

const isSelecting = (activities: Record<string, TextModelActivity>) =>
  Object.values(activities).some(({ running }) => running === 'select')

const isTesting = (activities: Record<string, TextModelActivity>) =>
  Object.values(activities).some(({ speedTest }) => speedTest === 'running')
