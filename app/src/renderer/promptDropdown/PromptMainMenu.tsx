/*
 * Shows the current prompt, language and transcription model as rows of the prompt menu. It only
 * displays the values it is given and changes none of them: a click reports the row's kind and its
 * element to `onOpenSubmenu`, and the element lets the caller place the submenu beside the row.
 * The defaults apply to whichever props are left out, and without any the prompts are off and the
 * language is automatic.
 */
import { AudioLines, ChevronRight, Globe, Sparkles } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { ProviderMode } from '../../services/providers'
import type { Prompt } from '../../services/settings/gptSettings'
import { findOwnKeyModel } from '../../shared/ownKeyModels'
import type { PromptSubmenuKind } from '../../shared/promptWindows'
import { languageLabel } from '../i18n/languageName'

interface PromptMainMenuProps {
  onOpenSubmenu: (kind: PromptSubmenuKind, row: HTMLElement) => void
  promptsEnabled?: boolean
  prompts?: readonly Pick<Prompt, 'name' | 'isActive'>[]
  selectedLanguage?: string
  preferredModel?: string
  providerMode?: ProviderMode
}

/** One row per setting, with its current value. Each row opens a list of choices. */
export function PromptMainMenu({
  onOpenSubmenu,
  promptsEnabled = false,
  prompts = [],
  selectedLanguage = 'auto',
  preferredModel,
  providerMode = 'bring-your-key',
}: PromptMainMenuProps) {
  const { t } = useTranslation('promptDropdown')
  // No active prompt means that the default one is in use.
  const promptName = prompts.find(({ isActive }) => isActive)?.name ?? t('prompts.defaultName')
  // The automatic language reads as no translation in cloud mode and as detection in the other
  // modes.
  const autoLabel = t(providerMode === 'cloud' ? 'languageSelection.noTranslation' : 'languageSelection.detect')
  // A prompt may still be flagged active while prompts are switched off, so the first row checks
  // `promptsEnabled` before it shows a name. `as const` keeps each `kind` a literal type; as a
  // plain string it would not fit `PromptSubmenuKind`.
  const rows = [
    {
      kind: 'prompts',
      icon: Sparkles,
      label: t('prompts.title'),
      value: promptsEnabled ? promptName : t('common.off'),
      isActive: promptsEnabled,
    },
    {
      kind: 'languages',
      icon: Globe,
      label: t('languageSelection.title'),
      value: selectedLanguage === 'auto' ? autoLabel : languageLabel(selectedLanguage),
      isActive: selectedLanguage !== 'auto',
    },
    {
      kind: 'model',
      icon: AudioLines,
      label: t('modelSelection.title'),
      value: findOwnKeyModel('transcribe', preferredModel)?.label,
      isActive: false,
    },
  ] as const
  // The click handler passes `currentTarget`, which is the button even when the click lands on its
  // icon or text, so the measured position is that of the entire row.
  return (
    <div className="flex flex-col gap-1.5">
      {rows.map(({ kind, icon: Icon, label, value, isActive }) => {
        // The model can be chosen only with the user's own key, so the other modes get two rows.
        if (kind === 'model' && providerMode !== 'bring-your-key') return null
        return (
          <button
            key={kind}
            type="button"
            data-active={isActive || undefined}
            onClick={({ currentTarget }) => onOpenSubmenu(kind, currentTarget)}
            className="group flex h-10 items-center gap-2 rounded-lg px-2.5 text-left text-[0.8125rem] select-none hover:bg-marked data-active:bg-marked [&_svg]:size-4 [&_svg]:shrink-0 [&_svg]:text-muted"
          >
            <Icon />
            <span className="flex-1 shrink-0 whitespace-nowrap">{label}</span>
            <span className="max-w-[52%] min-w-0 truncate text-xs text-muted group-data-active:font-semibold group-data-active:text-accent-text">
              {value}
            </span>
            <ChevronRight />
          </button>
        )
      })}
    </div>
  )
}
