import { useTranslation } from 'react-i18next'
import { getByokProvider } from '../../../services/settings/advancedSettings'
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '../../components/ui/AlertDialog'
import { useSetting } from '../../hooks/useSetting'

interface Props {
  open: boolean
  onClose: () => void
}

export function ApiKeyRequiredDialog({ open, onClose }: Props) {
  const { t } = useTranslation('common')
  const provider = useSetting(getByokProvider) === 'gemini' ? 'Gemini' : 'OpenAI'
  return (
    <AlertDialog open={open} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t('apiKeyRequired.title', { provider })}</AlertDialogTitle>
          <AlertDialogDescription>{t('apiKeyRequired.description', { provider })}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>{t('cancel')}</AlertDialogCancel>
          <AlertDialogAction onClick={() => window.desktopAPI.openSettingsPanel('/settings?tab=advanced')}>
            {t('apiKeyRequired.openSettings')}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
