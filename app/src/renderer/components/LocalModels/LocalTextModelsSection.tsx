/*
 * Shows the settings card for the on-device text models: a radio group with one row per model,
 * notes on how to use them, and a dialog that confirms a removal. A single useLocalLlm call feeds
 * the whole card, and the rows receive that same object, so they share one record of running
 * operations. A row's remove button deletes nothing by itself: it hands the model to the dialog,
 * and confirming there calls the hook.
 */
import { MessageCircleQuestion, Sparkles } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { getDictationStyleMode } from '../../../services/settings/formattingSettings'
import { getActivePromptName, getEnableGpt } from '../../../services/settings/gptSettings'
import { useDialog } from '../../hooks/useDialog'
import { useDoubleTapAsk } from '../../hooks/useDoubleTap'
import { useHotkeyText } from '../../hooks/useHotkeyText'
import { useSetting } from '../../hooks/useSetting'
import { Button } from '../ui/Button'
import { ConfirmDialog } from '../ui/ConfirmDialog'
import { RadioGroup } from '../ui/RadioGroup'
import { SettingsSection } from '../ui/SettingsSection'
import { styled } from '../ui/styled'
import { LocalPromptTipDialog, useLocalPromptTip } from './LocalPromptTipDialog'
import { ModelAlert } from './ModelDownloadErrorNotice'
import { type ShownModel, TextModelRow, useTextModelTexts } from './TextModelRow'
import { useLocalLlm } from './useLocalLlm'

/**
 * The selectors size an icon that is a direct child, so callers pass icons without classes.
 */
const Note = styled('div', 'flex items-center gap-3 text-[0.8125rem] text-muted [&>svg]:size-4 [&>svg]:shrink-0')

export function LocalTextModelsSection() {
  const { t } = useTextModelTexts()
  const { t: shared } = useTranslation('settings', { keyPrefix: 'localModels' })
  const llm = useLocalLlm()
  // The target carries the name and size as the row displayed them, so the dialog can repeat the
  // same words.
  const removal = useDialog<ShownModel>()
  // Copied first, because sort works in place and the list belongs to React state. The smallest
  // model comes first.
  const models = [...llm.models].sort((one, other) => one.sizeBytes - other.sizeBytes)
  // The dialog is rendered even while closed, when there may be no target, and destructuring
  // undefined would throw.
  const { id = '', name, size } = removal.target ?? {}

  // A failed read of the list replaces the loading note. Rows from an earlier successful read stay
  // on screen beside the error, because the hook keeps its last overview.
  return (
    <SettingsSection title={t('title')} className="gap-0 divide-y overflow-clip p-0">
      <p className="px-5 py-4 text-[0.8125rem] text-muted">{t('intro')}</p>
      <RadioGroup
        aria-label={t('activeModel')}
        value={llm.activeModelId ?? ''}
        onValueChange={llm.select}
        className="gap-0 divide-y empty:hidden"
      >
        {models.map((model) => (
          <TextModelRow key={model.id} model={model} llm={llm} onRemove={removal.open} />
        ))}
      </RadioGroup>
      <div className="grid gap-2.5 px-5 py-4">
        {models.length === 0 && !llm.listError && <Note role="status">{t('loading')}</Note>}
        {llm.isSelecting && <Note role="status">{t('selecting')}</Note>}
        {llm.listError && <ModelAlert details={llm.listError}>{t('operationError')}</ModelAlert>}
        {llm.isReady && <DictationUse />}
        <AskShortcutHint />
      </div>
      <ConfirmDialog
        destructive
        open={removal.isOpen}
        title={t('removeTitle')}
        message={t(id === llm.activeModelId ? 'removeActiveDescription' : 'removeInactiveDescription', { name, size })}
        confirmText={shared('remove')}
        cancelText={shared('removeDialog.cancel')}
        onClose={removal.close}
        onConfirm={() => llm.remove(id)}
      />
    </SettingsSection>
  )
}

/** Which style or prompt sends dictations through the model, and how to turn one on. */
function DictationUse() {
  const { t } = useTextModelTexts()
  const { t: menu } = useTranslation('promptDropdown')
  // A style takes precedence: the prompt's name is used only when no style is set.
  const style = useSetting(getDictationStyleMode)
  // The active prompt counts only while GPT is enabled. Otherwise the value is undefined, which
  // stands for "no prompt in use".
  const prompt = useSetting(() => (getEnableGpt() ? getActivePromptName() : undefined))
  // 'Default' is a stored name, so it is translated for display. Other prompt names are shown as
  // they are.
  const promptName = prompt === 'Default' ? menu('prompts.defaultName') : prompt
  // With no style, GPT on and the prompt 'Default', this is the translated default name. With no
  // style and GPT off it is undefined, which switches the note to its "off" text.
  const name = style ? menu(`quickActions.${style}Label`) : promptName
  // The tip is told whether dictation use is off. The link below triggers show, and the remaining
  // fields go to the dialog.
  const { show, ...tip } = useLocalPromptTip(name === undefined)
  return (
    <Note>
      <Sparkles />
      <p className={name === undefined ? 'grow' : 'grow text-text'}>
        {name === undefined ? t('dictationOff') : t('dictationOn', { name })}
      </p>
      <Button variant="link" size="sm" className="h-auto px-0" onClick={show}>
        {t('showHow')}
      </Button>
      <LocalPromptTipDialog {...tip} />
    </Note>
  )
}

/**
 * The double tap wins over the hotkey, so a configured hotkey is not mentioned while the double
 * tap is in use. With neither, the hint has a wording of its own.
 */
function AskShortcutHint() {
  const { t } = useTextModelTexts()
  const hotkey = useHotkeyText('promptHotkey')
  const usesDoubleTap = useDoubleTapAsk()
  return (
    <Note>
      <MessageCircleQuestion />
      <p>{usesDoubleTap ? t('hintDoubleTap') : hotkey ? t('hint', { hotkey }) : t('hintWithoutKey')}</p>
    </Note>
  )
}
