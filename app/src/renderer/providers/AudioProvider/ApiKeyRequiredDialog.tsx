/*
 * Tells the user that the chosen provider's API key is missing and offers to open the advanced
 * settings. The caller owns the open state.
 */
import { useTranslation } from 'react-i18next'
import { getByokProvider } from '../../../services/settings/advancedSettings'
import { ConfirmDialog } from '../../components/ui/ConfirmDialog'
import { useSetting } from '../../hooks/useSetting'

interface Props {
  open: boolean
  onClose: () => void
}

export function ApiKeyRequiredDialog({ open, onClose }: Props) {
  const { t } = useTranslation('common')
  // Any value other than "gemini" is shown as OpenAI.
  const provider = useSetting(getByokProvider) === 'gemini' ? 'Gemini' : 'OpenAI'
  return (
    <ConfirmDialog
      open={open}
      onClose={onClose}
      onConfirm={() => window.desktopAPI.openSettingsPanel('/settings?tab=advanced')}
      title={t('apiKeyRequired.title', { provider })}
      message={t('apiKeyRequired.description', { provider })}
      confirmText={t('apiKeyRequired.openSettings')}
    />
  )
}
