/*
 * Shows two sample requests and a line on how to finish speaking. The start and finish hints each
 * look up their hotkey and whether a double tap works, then pick the translation that fits.
 * `Trans` puts the key labels where the translated sentence has its tags, so each language sets
 * its own word order.
 */
import { Trans, useTranslation } from 'react-i18next'
import { DictationKey, KeyLabel } from '../../components/ui/Keycap'
import { SettingsSection } from '../../components/ui/SettingsSection'
import { useDoubleTapAsk, useDoubleTapDictation } from '../../hooks/useDoubleTap'
import { useHotkeyText } from '../../hooks/useHotkeyText'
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
  const hotkey = useHotkeyText('promptHotkey')
  const hasDoubleTap = useDoubleTapAsk()
  if (!hasDoubleTap && !hotkey) return t('tryStart')
  // With a double tap and a hotkey the text names both, with an empty hotkey only the double tap.
  // Without a double tap, `tryStartPress` names the hotkey alone.
  const doubleTap = hotkey ? 'tryStartDoubleTap' : 'tryStartDoubleTapOnly'
  return (
    <Trans
      t={t}
      i18nKey={hasDoubleTap ? doubleTap : 'tryStartPress'}
      components={{
        ctrl: <KeyLabel hotkey={hotkeyText('Control')} />,
        keys: <KeyLabel hotkey={hotkey} />,
      }}
    />
  )
}

function FinishHint() {
  const { t } = useTranslation('settings', { keyPrefix: 'basic.askMemory' })
  const hotkey = useHotkeyText('recordHotkey')
  const hasDoubleTap = useDoubleTapDictation()
  // The double tap takes precedence: while it is on, the hint shows Alt even if a recording hotkey
  // is set.
  return (
    <Trans
      t={t}
      i18nKey={hasDoubleTap ? 'tryFinish' : 'tryFinishPress'}
      components={{ finish: <DictationKey hotkey={hasDoubleTap ? hotkeyText('Alt') : hotkey} /> }}
    />
  )
}
