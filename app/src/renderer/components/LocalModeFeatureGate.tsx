/*
 * Stands in front of a page and decides from the provider mode whether it may show. With access
 * the children render unchanged; otherwise a card names the feature, gives the reason and links to
 * the providers page.
 */
import { Cloud, Laptop } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { Link } from 'react-router'
import { type Feature, getFeatureAccess } from '../../services/account/featureAccess'
import { useProviderMode } from '../hooks/useProviderMode'
import { buttonClasses } from './ui/Button'
import { Card } from './ui/Card'
import { EmptyState } from './ui/EmptyState'

/**
 * Keyed by the access results other than `available`; a new result needs an entry here, or the
 * lookup finds no panel. Titles and bodies are translation keys.
 */
const panels = {
  upsell: { icon: Cloud, title: 'upsellTitle', body: 'upsellBody' },
  'coming-soon': { icon: Laptop, title: 'comingSoonTitle', body: 'comingSoonBody' },
  hidden: { icon: Laptop, title: 'hiddenTitle', body: 'hiddenBody' },
} as const

/** Shows the page, or explains why Local mode does not offer its feature. */
export function LocalModeFeatureGate({ feature, children }: { feature: Feature; children: ReactNode }) {
  const { t } = useTranslation('providers', { keyPrefix: 'localGate' })
  const access = getFeatureAccess(feature, { providerMode: useProviderMode() })
  if (access === 'available') return children

  const { icon, title, body } = panels[access]
  // Falls back to the raw feature id when no translated name exists.
  const name = t(`features.${feature}`, { defaultValue: feature })
  return (
    <div className="mx-auto w-full max-w-5xl px-6 pt-2 pb-10 md:px-10">
      <Card>
        <EmptyState icon={icon} title={t(title, { feature: name })} description={t(body)}>
          <Link to="/providers" className={buttonClasses()}>
            {t('openServiceModes')}
          </Link>
        </EmptyState>
      </Card>
    </div>
  )
}
