import { useTranslation } from 'react-i18next'

/** A service's own words about a problem, in English and folded. */
export function TechnicalDetails({ children }: { children: string }) {
  const { t } = useTranslation('common')
  return (
    <details className="text-xs text-muted">
      <summary className="w-fit cursor-pointer rounded-sm">{t('technicalDetails')}</summary>
      <p className="mt-1 select-text">{children}</p>
    </details>
  )
}
