import { useTranslation } from 'react-i18next'
import { type Confirmation, ConfirmDialog } from '../../components/ui/ConfirmDialog'

export type DeleteRequest = { action: 'selected'; count: number } | { action: 'clearAll' }

interface HistoryDeleteDialogProps extends Pick<Confirmation, 'open' | 'onClose' | 'onConfirm'> {
  request: DeleteRequest
}

export function HistoryDeleteDialog({ request, ...dialog }: HistoryDeleteDialogProps) {
  const { t } = useTranslation('history', { keyPrefix: 'deleteDialog' })
  const texts =
    request.action === 'selected'
      ? {
          title: t('selectedTitle'),
          message: t('selectedDescription', { count: request.count }),
          confirmText: t('delete'),
        }
      : { title: t('clearAllTitle'), message: t('clearAllDescription'), confirmText: t('clearAll') }
  return <ConfirmDialog destructive cancelText={t('cancel')} {...texts} {...dialog} />
}
