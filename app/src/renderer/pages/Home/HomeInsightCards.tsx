import { useTranslation } from 'react-i18next'
import { type HomeInsights, TYPING_WORDS_PER_MINUTE } from '../../../services/usage/timeSaved'
import type { ProviderMode } from '../../../shared/providerMode'
import { StatCard } from '../../components/ui/StatCard'
import { formatMinutes } from '../../i18n/formatMinutes'
import { uiLocale } from '../../i18n/uiLocale'

interface HomeInsightCardsProps {
  insights: HomeInsights
  isReady: boolean
  mode: ProviderMode
}

export function HomeInsightCards({ insights, isReady, mode }: HomeInsightCardsProps) {
  const { t } = useTranslation(['homeInsights', 'providers'])
  const words = (count: number) => ({
    value: count.toLocaleString(uiLocale()),
    // Each service mode has its own count.
    caption: t(`providers:modes.${mode}.title`),
    isQuiet: !isReady || count === 0,
  })
  const time = (minutes: number) => ({
    value: formatMinutes(minutes),
    caption: t('captions.vsTyping', { wpm: TYPING_WORDS_PER_MINUTE }),
    isQuiet: !isReady || minutes === 0,
  })
  return (
    <dl aria-busy={!isReady} className="grid grid-cols-2 gap-3 min-[60rem]:grid-cols-4">
      <StatCard title={t('cards.totalWords')} {...words(insights.totalWords)} />
      <StatCard title={t('cards.timeSaved')} {...time(insights.timeSavedMinutes)} />
      <StatCard title={t('cards.wordsToday')} {...words(insights.wordsToday)} />
      <StatCard title={t('cards.timeSavedToday')} {...time(insights.timeSavedTodayMinutes)} />
    </dl>
  )
}
