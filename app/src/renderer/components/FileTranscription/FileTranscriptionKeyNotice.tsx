/*
 * Takes the place of a working page with a card that explains that a key is needed and links to
 * the advanced tab of the settings, where the user can go on from there.
 */
import { KeyRound } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Link } from 'react-router'
import { buttonClasses } from '../ui/Button'
import { Card } from '../ui/Card'
import { EmptyState } from '../ui/EmptyState'

export function FileTranscriptionKeyNotice() {
  const { t } = useTranslation('fileTranscription', { keyPrefix: 'keyNotice' })
  return (
    <div className="mx-auto w-full max-w-5xl px-6 pt-2 pb-10 md:px-10">
      <Card>
        <EmptyState icon={KeyRound} title={t('title')} description={t('description')}>
          <Link to="/settings?tab=advanced" className={buttonClasses()}>
            {t('openSettings')}
          </Link>
        </EmptyState>
      </Card>
    </div>
  )
}
