import { useEffect, useMemo, useState } from 'react'
import { getTranscriptionHistory } from '../../../services/settings/historySettings'
import { type HomeInsights, insightsOf, insightsOfHistory } from '../../../services/usage/timeSaved'
import { getOwnKeyUsageEntries } from '../../../services/usage/usageStats'
import { on } from '../../../services/windowEvents'
import type { ProviderMode } from '../../../shared/providerMode'
import { useLocalDictationUsage } from '../../hooks/useLocalDictationUsage'
import { useAuthController } from '../../runtime/useAuthController'
import { useTimeSavedSummary } from './useTimeSavedSummary'

/** Counting reads the whole history, which changes several times during each dictation. */
const RECOUNT_DELAY_MS = 250

/** The four figures of Home: from the Local counters, from the backend, or else from the history. */
export function useHomeInsights(mode: ProviderMode): { insights: HomeInsights; isReady: boolean } {
  const local = useLocalDictationUsage()
  const { cloudAccount } = useAuthController()
  const cloud = useTimeSavedSummary({ enabled: mode === 'cloud', refreshKey: cloudAccount })
  const fromHistory = useHistoryInsights(mode)
  if (mode === 'local') {
    const total = { words: local.words, minutes: local.seconds / 60 }
    return { insights: insightsOf(total, { words: local.wordsToday, minutes: local.secondsToday / 60 }), isReady: true }
  }
  return { insights: cloud.insights ?? fromHistory, isReady: Boolean(cloud.insights) || !cloud.isLoading }
}

function useHistoryInsights(mode: ProviderMode): HomeInsights {
  const [changes, setChanges] = useState(0)
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    function recountSoon() {
      clearTimeout(timer)
      timer = setTimeout(() => setChanges((count) => count + 1), RECOUNT_DELAY_MS)
    }
    const stop = on(
      ['transcription-history-updated', 'divediruz-usage-stats-updated', 'storage-namespace-changed'],
      recountSoon,
    )
    // The window stays open for days, and "today" may have changed when the user comes back to it.
    window.addEventListener('focus', recountSoon)
    return () => {
      stop()
      window.removeEventListener('focus', recountSoon)
      clearTimeout(timer)
    }
  }, [])

  return useMemo(() => {
    const usage = mode === 'bring-your-key' ? getOwnKeyUsageEntries() : []
    return insightsOfHistory(getTranscriptionHistory(), mode, usage)
  }, [mode, changes])
}
