/*
 * Asks for confirmation before history entries are deleted, either a selection or all of them. The
 * request determines the wording and whether the checkbox for deleting everywhere is offered. The
 * parent controls `open` and does the deleting in `onConfirm`.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { CheckboxField } from '../../components/ui/CheckboxField'
import { type Confirmation, ConfirmDialog } from '../../components/ui/ConfirmDialog'
import { useProviderMode } from '../../hooks/useProviderMode'

/**
 * `action` tells the two cases apart, so `count` can be read only for a selection and
 * `canClearEverywhere` only when clearing all.
 */
export type DeleteRequest = { action: 'selected'; count: number } | { action: 'clearAll'; canClearEverywhere: boolean }

interface HistoryDeleteDialogProps extends Pick<Confirmation, 'open' | 'onClose'> {
  request: DeleteRequest
  onConfirm: (options: { everywhere: boolean }) => void
}

export function HistoryDeleteDialog({ request, onConfirm, ...dialog }: HistoryDeleteDialogProps) {
  const { t } = useTranslation('history', { keyPrefix: 'deleteDialog' })
  // Off at first, so the wider deletion takes a deliberate tick.
  const [everywhere, setEverywhere] = useState(false)
  // Only in own-key mode does Home count what the history holds.
  const clearAllDescription =
    useProviderMode() === 'bring-your-key' ? 'clearAllDescriptionOwnKey' : 'clearAllDescription'
  // `count` also lets i18next choose the singular or plural form.
  const texts =
    request.action === 'selected'
      ? {
          title: t('selectedTitle'),
          message: t('selectedDescription', { count: request.count }),
          confirmText: t('delete'),
        }
      : { title: t('clearAllTitle'), message: t(clearAllDescription), confirmText: t('clearAll') }
  return (
    <ConfirmDialog
      destructive
      cancelText={t('cancel')}
      {...texts}
      {...dialog}
      onConfirm={() => onConfirm({ everywhere })}
    >
      {request.action === 'clearAll' && request.canClearEverywhere && (
        <CheckboxField checked={everywhere} onChange={setEverywhere}>
          {t('clearAllEverywhere')}
        </CheckboxField>
      )}
    </ConfirmDialog>
  )
}
