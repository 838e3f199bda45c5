/** A run's entry in the managed cloud's usage ledger: reserved at most once and settled at most once. */
import { readError } from '../../../shared/errors'
import type { FinishedRun, RunIdentity } from '../../cloud/cloudRunLiveUsage'
import {
  cancelLiveTranscriptionUsage,
  recordLiveTranscriptionUsage,
  startLiveTranscriptionUsage,
} from '../../cloud/supabaseCloud'
import type { RunReporter } from './runReporter'

export type UsageReport = { finish: FinishedRun } | { cancel: { liveSessionId: string | null; source: string } }

export function createLiveUsage(report: RunReporter) {
  let isReserved = false
  let isSettled = false

  function warn(step: string, error: unknown) {
    const { code, status, message } = readError(error)
    report.warn(`live usage ${step} failed`, { code, status, message })
  }

  return {
    reserve(identity: RunIdentity, onRefused: () => void): void {
      if (isReserved) return
      isReserved = true
      startLiveTranscriptionUsage(identity).catch((error) => {
        warn('reservation', error)
        // Without an answer the run goes on, since its usage is also reported when it ends.
        if (readError(error).name !== 'TimeoutError') onRefused()
      })
    },

    /** Failures are only logged: both requests stay in the outbox until the ledger accepts them. */
    settle(usage: UsageReport): void {
      if (isSettled) return
      isSettled = true
      if ('finish' in usage) recordLiveTranscriptionUsage(usage.finish).catch((error) => warn('recording', error))
      else cancelLiveTranscriptionUsage(usage.cancel).catch((error) => warn('cancellation', error))
    },
  }
}

export const secondsBetween = (start: number | null, end: number | null) =>
  start === null || end === null ? null : Math.max(end - start, 0) / 1000
