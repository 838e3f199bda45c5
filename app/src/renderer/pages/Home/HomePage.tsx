/*
 * Builds Home from the provider mode, the usage figures and the state of the account. The mode
 * selects the figures, the note in the header and whether the prompts card appears. The same
 * insights feed the cards and the guide, so both follow one source.
 */
import { useTranslation } from 'react-i18next'
import { Page } from '../../components/layout/Page'
import { useProviderMode } from '../../hooks/useProviderMode'
import { useAuthController } from '../../runtime/useAuthController'
import { AccountProblem } from './AccountProblem'
import { HomeHeaderLinks, ServiceModeNote } from './HomeHeader'
import { HomeInsightCards } from './HomeInsightCards'
import { HomePromptsCard } from './HomePromptsCard'
import { QuickStartGuide } from './QuickStartGuide'
import { RecentTranscriptsList } from './RecentTranscriptsList'
import { useHomeInsights } from './useHomeInsights'

/** The quick start guide, the usage figures and the recent transcripts. */
export function HomePage() {
  const { t } = useTranslation('homeHeader')
  const mode = useProviderMode()
  const { insights, isReady } = useHomeInsights(mode)
  // A failed load alone does not bring up the account problem: while a profile is still at hand,
  // the guide stays. Only a failure without any profile replaces it.
  const { profile, hasProfileFailed } = useAuthController()
  return (
    <Page title={t('title')} actions={<ServiceModeNote mode={mode} />} description={<HomeHeaderLinks />}>
      {hasProfileFailed && !profile ? (
        <AccountProblem />
      ) : (
        <QuickStartGuide
          mode={mode}
          hasDictated={insights.totalWords > 0}
          // Hide the guide until the figures are known, so that it does not flash.
          hasDictatedToday={!isReady || insights.wordsToday > 0}
        />
      )}
      <HomeInsightCards insights={insights} isReady={isReady} />
      {mode === 'bring-your-key' && <HomePromptsCard />}
      <RecentTranscriptsList />
    </Page>
  )
}
