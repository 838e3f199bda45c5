import { useTranslation } from 'react-i18next'
import { Page } from '../../components/layout/Page'
import { useProviderMode } from '../../hooks/useProviderMode'
import { HomeHeaderLinks, ServiceModeNote } from './HomeHeader'
import { HomeInsightCards } from './HomeInsightCards'
import { HomePromptsCard } from './HomePromptsCard'
import { QuickStartGuide } from './QuickStartGuide'
import { RecentTranscriptsList } from './RecentTranscriptsList'
import { useHomeInsights } from './useHomeInsights'

/** How to dictate, what it has saved, and what was said last. */
export function HomePage() {
  const { t } = useTranslation('homeHeader')
  const mode = useProviderMode()
  const { insights, isReady } = useHomeInsights(mode)
  return (
    <Page title={t('title')} actions={<ServiceModeNote mode={mode} />} description={<HomeHeaderLinks />}>
      <QuickStartGuide
        mode={mode}
        hasDictated={insights.totalWords > 0}
        // Until the figures are known, the guide stays away rather than appear for a moment.
        hasDictatedToday={!isReady || insights.wordsToday > 0}
      />
      <HomeInsightCards insights={insights} isReady={isReady} />
      {mode === 'bring-your-key' && <HomePromptsCard />}
      <RecentTranscriptsList />
    </Page>
  )
}
