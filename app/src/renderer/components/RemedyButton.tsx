import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { type FailureKind, remedyFor } from '../../shared/failures'
import { REMEDIES } from '../remedies'
import { Button } from './ui/Button'

/** Leads to what the user has to do first after a failure. Renders nothing if there is nothing. */
export function RemedyButton({ kind, ...button }: { kind: FailureKind } & ComponentProps<typeof Button>) {
  const { t } = useTranslation('failures', { keyPrefix: 'remedies' })
  const remedy = remedyFor(kind)
  return (
    remedy && (
      <Button variant="outline" size="sm" {...button} onClick={REMEDIES[remedy]}>
        {t(remedy)}
      </Button>
    )
  )
}
