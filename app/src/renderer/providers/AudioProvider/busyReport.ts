import type { DictationStore } from './dictationState'

const RECHECK_MS = 200

/**
 * Tells the main process when a dictation is in progress, so that an update does not interrupt it. Returns a function that
 * stops reporting.
 */
export function reportWhileBusy(state: DictationStore, isBusy: () => boolean): () => void {
  let recheck: ReturnType<typeof setInterval> | undefined
  function report(busy: boolean) {
    if (busy === (recheck !== undefined)) return
    clearInterval(recheck)
    // The last steps of a dictation do not change the state, so poll for them.
    recheck = busy ? setInterval(() => report(isBusy()), RECHECK_MS) : undefined
    window.desktopAPI.appUpdater.setDictationBusy(busy)
  }
  const unsubscribe = state.subscribe(() => report(isBusy()))
  return () => {
    unsubscribe()
    report(false)
  }
}
