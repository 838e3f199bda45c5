import { useEffect, useState } from 'react'
import { type DailyDictationRow, getDailyUsageSummaryV2 } from '../../../services/account/supabaseUsageStats'
import { insightsOfCloudRows } from '../../../services/usage/timeSaved'
import { on } from '../../../services/windowEvents'

/** The account's cloud dictation on all its devices. There are no insights until they are loaded, nor after a failure. */
export function useTimeSavedSummary({ enabled, refreshKey }: { enabled: boolean; refreshKey: unknown }) {
  /** Undefined before the first answer, null after a failure. */
  const [rows, setRows] = useState<DailyDictationRow[] | null>()

  useEffect(() => {
    if (!enabled) return
    let latest = 0
    async function load() {
      const request = ++latest
      const { summary, error } = await getDailyUsageSummaryV2().catch((error) => ({ summary: null, error }))
      // An older answer may belong to the account that was signed in before.
      if (request !== latest) return
      if (error) console.error('Failed to load time-saved summary', error)
      setRows(summary)
    }
    const subscriptions = [
      on(['usage-stats-updated', 'cloud-usage-refresh'], load),
      on('storage-namespace-changed', () => {
        setRows(undefined)
        void load()
      }),
    ]
    void load()
    return () => {
      latest++
      for (const unsubscribe of subscriptions) unsubscribe()
      setRows(undefined)
    }
  }, [enabled, refreshKey])

  return { isLoading: enabled && rows === undefined, insights: enabled && rows ? insightsOfCloudRows(rows) : undefined }
}
