import { Trans, useTranslation } from 'react-i18next'
import { getPromptHotkey, getRecordHotkey } from '../../../services/settings/hotkeySettings'
import { SettingsSection } from '../../components/ui/SettingsSection'
import { useDoubleTapAsk, useDoubleTapDictation } from '../../hooks/useDoubleTap'
import { useMainSetting } from '../../hooks/useSetting'
import { hotkeyText } from '../../i18n/hotkeyText'

/** Two requests that show what the memory is for, with the keys that work on this computer. */
export function AskMemoryExamples() {
  const { t } = useTranslation('settings', { keyPrefix: 'basic.askMemory' })
  const quote = <span className="font-medium text-accent-text" />
  return (
    <SettingsSection title={t('tryTitle')} className="gap-3">
      <ol className="grid list-decimal gap-2 pl-5 leading-7 marker:text-muted">
        <li>
          <Trans t={t} i18nKey="tryNew" components={{ start: <StartHint />, quote }} />
        </li>
        <li>
          <Trans t={t} i18nKey="tryReply" components={{ quote }} />
        </li>
      </ol>
      <p className="leading-7">
        <FinishHint />
      </p>
      <p className="text-[0.8125rem] text-muted">{t('tryNote')}</p>
    </SettingsSection>
  )
}

function StartHint() {
  const { t } = useTranslation('settings', { keyPrefix: 'basic.askMemory' })
  const hotkey = useMainSetting(getPromptHotkey)
  const hasDoubleTap = useDoubleTapAsk()
  return (
    <Trans
      t={t}
      i18nKey={hasDoubleTap ? 'tryStartDoubleTap' : 'tryStartPress'}
      components={{
        ctrl: <Keys hotkey="Control" />,
        keys: <Keys hotkey={hotkey} />,
      }}
    />
  )
}

function FinishHint() {
  const { t } = useTranslation('settings', { keyPrefix: 'basic.askMemory' })
  const hotkey = useMainSetting(getRecordHotkey)
  const hasDoubleTap = useDoubleTapDictation()
  return (
    <Trans
      t={t}
      i18nKey={hasDoubleTap ? 'tryFinish' : 'tryFinishPress'}
      components={{ finish: <Keys hotkey={hasDoubleTap ? 'Alt' : hotkey} /> }}
    />
  )
}

const Keys = ({ hotkey = '' }: { hotkey?: string }) => (
  <kbd className="rounded-md border bg-marked px-1.5 py-0.5 font-sans text-xs font-medium whitespace-nowrap">
    {hotkeyText(hotkey)}
  </kbd>
)
