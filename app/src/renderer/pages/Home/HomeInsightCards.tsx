/*
 * Shows words and time saved, each as a total and for today. Two small helpers turn a number into
 * the props of a StatCard, so that both cards of a kind share their format.
 */
import { useTranslation } from 'react-i18next'
import { type HomeInsights, TYPING_WORDS_PER_MINUTE } from '../../../services/usage/timeSaved'
import { StatCard } from '../../components/ui/StatCard'
import { formatMinutes } from '../../i18n/formatMinutes'
import { uiLocale } from '../../i18n/uiLocale'

export function HomeInsightCards({ insights, isReady }: { insights: HomeInsights; isReady: boolean }) {
  const { t } = useTranslation('homeInsights')
  // Quiet at 0 and also until isReady, so that a provisional figure is not emphasised.
  const words = (count: number) => ({ value: count.toLocaleString(uiLocale()), isQuiet: !isReady || count === 0 })
  const time = (minutes: number) => ({
    value: formatMinutes(minutes),
    caption: t('captions.vsTyping', { wpm: TYPING_WORDS_PER_MINUTE }),
    isQuiet: !isReady || minutes === 0,
  })
  // The page tests wait for aria-busy to become false before they read the figures.
  return (
    <dl aria-busy={!isReady} className="grid grid-cols-2 gap-3 min-[60rem]:grid-cols-4">
      <StatCard title={t('cards.totalWords')} {...words(insights.totalWords)} />
      <StatCard title={t('cards.timeSaved')} {...time(insights.timeSavedMinutes)} />
      <StatCard title={t('cards.wordsToday')} {...words(insights.wordsToday)} />
      <StatCard title={t('cards.timeSavedToday')} {...time(insights.timeSavedTodayMinutes)} />
    </dl>
  )
}
