/*
 * Holds the state of the on-device speech model and runs its operations one at a time. The model's
 * description comes from a status read, from progress events and from the results of downloading
 * or deleting. Each successful change raises a window event, on which the other users of this hook
 * reread the status, so several pages stay in step. The returned object combines the reported
 * status with the operation running here.
 */
import { useCallback, useEffect, useRef, useState } from 'react'
import { on, raise } from '../../../services/windowEvents'
import type { LocalAsrBenchmark, LocalModelDescription } from '../../../shared/localAsr'
import type { DownloadProgress, ModelState } from '../../../shared/localModels'
import { failureText, isCancel, isNetworkDownloadError } from './modelDownloadError'
import { useBackOnline } from './useBackOnline'

type Operation = 'download' | 'remove' | 'benchmark'

export type LocalModelState = ReturnType<typeof useLocalModel>

/** The on-device speech model and what a page can do with it. While not enabled, it reads and follows nothing. */
export function useLocalModel({ enabled = true } = {}) {
  const { localAsr } = window.desktopAPI
  const [model, setModel] = useState<LocalModelDescription>()
  // The source is absent when the first status read failed, which keeps that error from being
  // taken for a download's.
  const [failure, setFailure] = useState<{ text: string; source?: Operation }>()
  const [running, setRunning] = useState<Operation>()
  const [benchmark, setBenchmark] = useState<LocalAsrBenchmark>()
  // A ref, because a second click can arrive before the next render.
  const isRunning = useRef(false)

  // Only the first model of the list is used.
  const refresh = useCallback(async () => setModel((await localAsr.getStatus()).models[0]), [localAsr])

  useEffect(() => {
    if (!enabled) return
    // A failed reread is ignored and the last known model stays. Only the first read, below,
    // reports its error.
    const reread = () => void refresh().catch(() => {})
    refresh().catch((error) => setFailure({ text: failureText(error) }))
    const subscriptions = [
      on('local-model-changed', reread),
      localAsr.onDownloadProgress((event) => {
        // The page that started the download may be gone, so every subscriber reads the outcome itself.
        if (event.state !== 'downloading') return reread()
        // The event itself becomes the model's status. An event for a different id changes
        // nothing.
        setModel((known) => (known?.id === event.id ? { ...known, status: event } : known))
      }),
    ]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
      // Enabling the hook again then starts without the old error.
      setFailure(undefined)
    }
  }, [enabled, localAsr, refresh])

  /** Returns whether the operation succeeded. */
  async function run(operation: Operation, perform: (modelId: string) => Promise<void>): Promise<boolean> {
    // Refuses to start before the model is known or while anything else runs, a benchmark
    // included. The caller gets false, but no error is set.
    if (!model || isRunning.current) return false
    isRunning.current = true
    setRunning(operation)
    setFailure(undefined)
    try {
      await perform(model.id)
      return true
    } catch (error) {
      if (!isCancel(error)) setFailure({ text: failureText(error), source: operation })
      // A download that failed or was cancelled may have left partial bytes, so the status is read
      // again. After a success, keep has already stored the new description.
      await refresh().catch(() => {})
      return false
    } finally {
      // Released on success and failure alike, or no further operation could start.
      isRunning.current = false
      setRunning(undefined)
    }
  }

  // Stores the description returned by a download or removal. The old benchmark result is dropped,
  // since the installed model has changed.
  function keep(changed: LocalModelDescription): void {
    setModel(changed)
    setBenchmark(undefined)
    raise('local-model-changed')
  }

  const download = () => run('download', async (id) => keep(await localAsr.downloadModel(id)))
  // Stays empty for other failures, so only a network error from a download is retried when the
  // connection returns.
  const downloadError = failure?.source === 'download' ? failure.text : ''
  useBackOnline(() => {
    if (isNetworkDownloadError(downloadError)) void download()
  })

  const status = model?.status
  // A download started here counts as 'downloading' at once, even if the last status read still
  // says 'not-installed'. Progress stays undefined until the first event arrives.
  const state: ModelState['state'] | undefined = running === 'download' ? 'downloading' : status?.state
  const progress: DownloadProgress | undefined = status?.state === 'downloading' ? status : undefined
  return {
    model,
    state,
    isInstalled: state === 'installed',
    isExtracting: progress?.phase === 'extracting',
    progress,
    partialBytes: status?.state === 'not-installed' && state === 'not-installed' ? status.partialBytes : 0,
    error: failure?.text ?? '',
    downloadError,
    benchmark,
    isBenchmarking: running === 'benchmark',
    isRemoving: running === 'remove',
    download,
    // Called directly, because run would refuse it while the download holds the lock.
    cancelDownload: () => void localAsr.cancelDownload(model?.id),
    remove: () => run('remove', async (id) => keep(await localAsr.deleteModel(id))),
    runBenchmark: () => run('benchmark', async (id) => setBenchmark(await localAsr.benchmark(id))),
  }
}
