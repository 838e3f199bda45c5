/*
 * Lists the usage of each of the user's own keys, with totals over all of them on top and an empty
 * state when there are none. The cards and the reset button only open a confirmation dialog; the
 * stats are cleared when that dialog is confirmed. The handlers do not reload anything themselves:
 * the page takes its entries from `useSetting` and derives order and sums from them on each
 * render.
 */
import { ChartColumn } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import { sumOf } from '../../../services/usage/usageRows'
import {
  clearAllUsageStats,
  clearUsageStatsForFingerprint,
  getOwnKeyUsageEntries,
  type UsageEntry,
} from '../../../services/usage/usageStats'
import { Page } from '../../components/layout/Page'
import { Button } from '../../components/ui/Button'
import { Card } from '../../components/ui/Card'
import { ConfirmDialog } from '../../components/ui/ConfirmDialog'
import { EmptyState } from '../../components/ui/EmptyState'
import { HelpPopover } from '../../components/ui/HelpPopover'
import { StatCard } from '../../components/ui/StatCard'
import { useBriefly } from '../../hooks/useBriefly'
import { useDialog } from '../../hooks/useDialog'
import { useSetting } from '../../hooks/useSetting'
import { uiLocale } from '../../i18n/uiLocale'
import { ByokUsageTable, formatDollars } from './ByokUsageTable'
import { RefreshButton } from './RefreshButton'

/** The figures are read again at once; the spinner stays long enough to be seen. */
const SPIN_MS = 500

/**
 * Falls back to the approximate count when the exact one is zero. This serves the order of the
 * cards only; the total at the top adds up `totalTokens` alone.
 */
const tokensOf = (entry: UsageEntry) => entry.totalTokens || entry.totalApproximateTokens

/** What the user's own keys have consumed on this device. */
export function OwnKeyUsagePage() {
  const { t } = useTranslation('usageInsights')
  // `toSorted` returns a new array, so the one that `useSetting` hands out is not reordered. The
  // key with the most tokens comes first.
  const entries = useSetting(getOwnKeyUsageEntries).toSorted((one, other) => tokensOf(other) - tokensOf(one))
  // One dialog serves all the cards: the card that opens it passes its fingerprint, which stays in
  // `target` until the user confirms. The reset dialog concerns all entries and so needs no
  // target.
  const clearKey = useDialog<string>()
  const resetAll = useDialog()
  // A click on Refresh sets nothing but this flag; there is no request whose end could stop the
  // spinner, hence the fixed time.
  const [isRefreshing, setRefreshing] = useBriefly(SPIN_MS)

  // Adds up one figure over all keys. With 125 and 250 seconds the sum is 375, which the minutes
  // card shows as 6.3.
  const total = (figure: keyof UsageEntry) => sumOf(entries, figure)
  return (
    <Page
      title={t('page.title')}
      help={<HelpPopover label={t('page.title')}>{t('page.byokSubtitle')}</HelpPopover>}
      actions={
        <>
          <RefreshButton isRefreshing={isRefreshing} onClick={() => setRefreshing(true)} />
          <Button variant="outline" size="sm" className="text-danger-text" onClick={() => resetAll.open()}>
            {t('page.resetAllStats')}
          </Button>
        </>
      }
    >
      <dl className="grid grid-cols-3 gap-3 min-[60rem]:grid-cols-[repeat(5,auto)]">
        <StatCard title={t('totals.totalTokens')} value={total('totalTokens').toLocaleString(uiLocale())} />
        <StatCard title={t('totals.wordsTranscribed')} value={total('totalWords').toLocaleString(uiLocale())} />
        <StatCard title={t('totals.spend')} value={formatDollars(total('totalCostUsd'))} />
        <StatCard title={t('totals.sessions')} value={total('interactions').toLocaleString(uiLocale())} />
        <StatCard
          title={t('totals.minutes')}
          value={(total('totalAudioSeconds') / 60).toLocaleString(uiLocale(), { maximumFractionDigits: 1 })}
        />
      </dl>
      {entries.map((entry) => (
        <ByokUsageTable key={entry.fingerprint} entry={entry} onClear={() => clearKey.open(entry.fingerprint)} />
      ))}
      {entries.length === 0 && (
        <Card>
          <EmptyState icon={ChartColumn} title={t('table.noUsageTitle')} description={t('table.noUsageDescription')} />
        </Card>
      )}

      <ConfirmDialog
        destructive
        open={clearKey.isOpen}
        onClose={clearKey.close}
        onConfirm={() => {
          // The fingerprint is the key under which the entry is stored, so the other keys keep
          // their stats.
          clearUsageStatsForFingerprint(clearKey.target ?? '')
          toast.success(t('page.statsClearedForKey'))
        }}
        title={t('dialogs.clearKeyTitle')}
        message={t('dialogs.clearKeyDescription')}
        cancelText={t('dialogs.cancel')}
        confirmText={t('dialogs.clear')}
      />
      <ConfirmDialog
        destructive
        open={resetAll.isOpen}
        onClose={resetAll.close}
        onConfirm={() => {
          clearAllUsageStats()
          toast.success(t('page.allUsageStatsReset'))
        }}
        title={t('dialogs.resetAllTitle')}
        message={t('dialogs.resetAllDescription')}
        cancelText={t('dialogs.cancel')}
        confirmText={t('dialogs.resetAll')}
      />
    </Page>
  )
}
