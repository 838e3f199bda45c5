/*
 * Shows the minutes and words dictated in local mode as two figures, read through a hook and
 * formatted for the interface language.
 */
import { useTranslation } from 'react-i18next'
import { Page } from '../../components/layout/Page'
import { StatCard } from '../../components/ui/StatCard'
import { useLocalDictationUsage } from '../../hooks/useLocalDictationUsage'
import { uiLocale } from '../../i18n/uiLocale'

export function LocalUsageView() {
  const { t } = useTranslation('usageInsights')
  const { words, seconds } = useLocalDictationUsage()
  // `format` can be taken off the formatter because `Intl` binds it to its object. With at most
  // two decimals, 100 seconds show as 1.67 minutes.
  const { format } = new Intl.NumberFormat(uiLocale(), { maximumFractionDigits: 2 })
  return (
    <Page title={t('local.title')} description={t('local.description')}>
      <dl className="grid grid-cols-2 gap-3">
        <StatCard title={t('local.minutes')} value={format(seconds / 60)} />
        <StatCard title={t('totals.wordsDictated')} value={format(words)} />
      </dl>
    </Page>
  )
}
