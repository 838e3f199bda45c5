import i18next from 'i18next'
import type { AskTurn } from '../../../../shared/historyEntry'
import { languageName } from '../../../i18n/languageName'

/** What the user asked, in their own words or by the name of the preset. */
export function getLocalTurnTitle({ route, question }: Pick<AskTurn, 'route' | 'question'>): string {
  if (route?.command) return route.command
  if (!route?.action || route.action === 'chat')
    return question || i18next.t('settings:localActions.actionsList.custom')
  if (route.action !== 'translate') return i18next.t(`settings:localActions.actionsList.${route.action}`)
  const language = route.targetLanguage && languageName(route.targetLanguage)
  return [i18next.t('settings:localActions.translate'), language].filter(Boolean).join(' · ')
}
