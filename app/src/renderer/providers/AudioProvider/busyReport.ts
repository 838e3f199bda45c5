import type { DictationStore } from './dictationState'

const RECHECK_MS = 200

/** Tells the main process while a dictation is under way, so that an update does not cut it off. Answers how to stop. */
export function reportWhileBusy(state: DictationStore, isBusy: () => boolean): () => void {
  let recheck: ReturnType<typeof setInterval> | undefined
  function report(busy: boolean) {
    if (busy === (recheck !== undefined)) return
    clearInterval(recheck)
    // The last steps of a dictation end without a change of its state.
    recheck = busy ? setInterval(() => report(isBusy()), RECHECK_MS) : undefined
    window.desktopAPI.appUpdater.setDictationBusy(busy)
  }
  const unsubscribe = state.subscribe(() => report(isBusy()))
  return () => {
    unsubscribe()
    report(false)
  }
}
