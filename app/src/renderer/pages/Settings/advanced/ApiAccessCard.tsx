/*
 * Shows the key field of one provider with its test and delete buttons, and reports how saving or
 * testing went. The card stores nothing itself: text, key state and result come from the `field`
 * object, and its callbacks go straight back there. Leaving the input or pressing Enter commits
 * the text, while deletion first passes through the confirm dialog. The one state kept here is
 * whether that dialog is open.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { ByokProvider } from '../../../../services/settings'
import { Badge } from '../../../components/ui/Badge'
import { Button } from '../../../components/ui/Button'
import { ConfirmDialog } from '../../../components/ui/ConfirmDialog'
import { Input } from '../../../components/ui/Input'
import { Label } from '../../../components/ui/Label'
import { Progress } from '../../../components/ui/Progress'
import { SettingsSection } from '../../../components/ui/SettingsSection'
import { styled } from '../../../components/ui/styled'
import { type ApiKeyField, OWN_KEY_PROVIDERS } from './useApiKeyField'

const Note = styled('p', 'text-[0.8125rem] text-muted')
/**
 * Has one colour for each status a key result can carry. The note looks its class up by
 * `result.status`, so a new status needs an entry here too.
 */
const resultColors = {
  loading: 'text-muted',
  success: 'text-success-text',
  warning: 'text-warning-text',
  error: 'text-danger-text',
}

/**
 * `hasKey` follows the text in the field, typed or stored, so the badge and the buttons react
 * while the user types, before anything is saved. Both buttons are locked during a test, which
 * keeps a second test or a deletion from running into the first.
 */
export function ApiAccessCard({ provider, field }: { provider: ByokProvider; field: ApiKeyField }) {
  const { t } = useTranslation('settings')
  const [isConfirming, setConfirming] = useState(false)
  const { name, placeholder } = OWN_KEY_PROVIDERS[provider]
  const { hasKey, result } = field
  // As a constant this check also narrows `result`, which is why the progress bar below can read
  // `result.message` without testing for undefined again.
  const isTesting = result?.status === 'loading'
  // Green would promise that the provider accepts the key, which only a test can tell.
  const keyColor = result?.status === 'success' ? 'success' : 'secondary'

  return (
    <SettingsSection title={t('advanced.access.title')} tooltip={t('tooltips.apiKeyHelp')} className="gap-3">
      <div className="flex flex-wrap items-center gap-2.5">
        <Label htmlFor="api-key">{t('advanced.access.keyLabel', { provider: name })}</Label>
        {/* The message below says what is wrong with the key. */}
        {result?.status !== 'error' && (
          <Badge variant={hasKey ? keyColor : 'destructive'}>
            {t(hasKey ? 'advanced.access.usingKey' : 'advanced.access.noKey')}
          </Badge>
        )}
      </div>
      <div className="flex flex-wrap gap-2">
        <Input
          id="api-key"
          type="password"
          autoComplete="off"
          placeholder={placeholder}
          className="min-w-0 grow basis-56 font-mono"
          value={field.text}
          onChange={(event) => field.setText(event.target.value)}
          onBlur={field.commit}
          onKeyDown={(event) => event.key === 'Enter' && field.commit()}
        />
        <Button disabled={!hasKey || isTesting} onClick={field.test}>
          {t(isTesting ? 'advanced.access.testing' : 'advanced.access.test')}
        </Button>
        <Button variant="ghost" disabled={!hasKey || isTesting} onClick={() => setConfirming(true)}>
          {t('advanced.access.delete')}
        </Button>
      </div>
      {isTesting && <Progress aria-label={result.message} value={null} className="h-1" />}
      {result && (
        <Note role="status" className={`wrap-anywhere select-text ${resultColors[result.status]}`}>
          {result.message}
        </Note>
      )}
      {!hasKey && (
        <Note>
          {t('advanced.access.noKeyHint', { provider: name })} {t('advanced.access.lockedNote')}
        </Note>
      )}
      <Note>{t('advanced.access.sharedNote')}</Note>
      {provider === 'gemini' && <Note>{t('advanced.access.geminiNote')}</Note>}

      <ConfirmDialog
        destructive
        open={isConfirming}
        onClose={() => setConfirming(false)}
        onConfirm={field.clear}
        title={t('advanced.deleteDialog.title')}
        message={t('advanced.deleteDialog.message')}
        confirmText={t('advanced.deleteDialog.confirm')}
        cancelText={t('advanced.deleteDialog.cancel')}
      />
    </SettingsSection>
  )
}
