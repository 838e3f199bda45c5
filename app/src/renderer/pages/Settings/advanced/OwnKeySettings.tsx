/*
 * Lets the user pick the provider of their own key, then shows the key card and the model choices
 * for it. The provider lives in the form, so a click on the radio group goes through `change` and
 * comes back as `values.byokProvider`. That value selects the key field and remounts everything
 * below the warning.
 */
import { TriangleAlert } from 'lucide-react'
import { Trans, useTranslation } from 'react-i18next'
import { BYOK_PROVIDERS } from '../../../../services/settings'
import { Alert, AlertDescription } from '../../../components/ui/Alert'
import { SegmentedRadioGroup } from '../SegmentedRadioGroup'
import type { SettingsForm } from '../useSettingsForm'
import { ApiAccessCard } from './ApiAccessCard'
import { ModelPreferences } from './ModelPreferences'
import { OWN_KEY_PROVIDERS, useApiKeyField } from './useApiKeyField'

export function OwnKeySettings(form: SettingsForm) {
  const { t } = useTranslation('settings')
  const { values, change } = form
  return (
    <>
      <div className="grid justify-items-start gap-3">
        <div className="flex flex-wrap items-center gap-2.5">
          <span className="text-[0.8125rem] font-medium">{t('advanced.provider')}</span>
          <SegmentedRadioGroup
            ariaLabel={t('advanced.provider')}
            value={values.byokProvider}
            options={Object.values(BYOK_PROVIDERS).map((value) => ({ value, label: OWN_KEY_PROVIDERS[value].name }))}
            onChange={(byokProvider) => change({ byokProvider })}
          />
        </div>
        <Alert variant="warning" role="note">
          <TriangleAlert />
          <AlertDescription>
            <Trans t={t} i18nKey="advanced.routingWarning" />
          </AlertDescription>
        </Alert>
      </div>
      {/* The key drops the typed text and the test result along with their provider. */}
      <ProviderSettings key={values.byokProvider} {...form} />
    </>
  )
}

/**
 * Calls `useApiKeyField` once for both children, so they share one draft. As soon as text is typed
 * into the card, `hasKey` turns true and the model selects unlock with it. Calling the hook in
 * each child would give them separate drafts.
 */
function ProviderSettings(form: SettingsForm) {
  const field = useApiKeyField(form.values.byokProvider)
  return (
    <>
      <ApiAccessCard provider={form.values.byokProvider} field={field} />
      <ModelPreferences {...form} hasKey={field.hasKey} />
    </>
  )
}
