/*
 * Lets the user choose, add, edit and delete dictation prompts. One snapshot of the settings feeds
 * the list, the notices and the clean-up switch, while the handlers write to the settings services
 * and leave the display to the next snapshot. Clicks on edit and delete first open a dialog that
 * holds the target, and the change is made when that dialog is submitted. The provider mode
 * decides the intro text, the length limit and whether the clean-up switch can appear.
 */
import { Info, Plus } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Link } from 'react-router'
import { getDictationStyleMode } from '../../../services/settings/formattingSettings'
import {
  addPrompt,
  deletePrompt,
  getGptPrompt,
  getLocalCleanupFilterEnabled,
  getPrompts,
  isGptPromptEdited,
  LOCAL_CLEANUP_FILTER_SETTINGS_KEY,
  type Prompt,
  saveGptPrompt,
  saveLocalCleanupFilterEnabled,
  updatePrompt,
} from '../../../services/settings/gptSettings'
import { isListedPrompt } from '../../../services/settings/promptList'
import {
  chooseDictationPrompt,
  DEFAULT_PROMPT,
  getChosenPromptId,
  OFF_PROMPT,
} from '../../../services/settings/promptSelection'
import { sendSettingsUpdate } from '../../../services/settings/setting'
import { MAX_LOCAL_PROMPT_CHARS } from '../../../shared/localPromptRequest'
import { MODELS_TAB } from '../../components/LocalModels/modelsTab'
import { useLocalLlm } from '../../components/LocalModels/useLocalLlm'
import { Page } from '../../components/layout/Page'
import { Alert, AlertDescription } from '../../components/ui/Alert'
import { Button } from '../../components/ui/Button'
import { ConfirmDialog } from '../../components/ui/ConfirmDialog'
import { linkClasses } from '../../components/ui/ExternalLink'
import { HelpPopover } from '../../components/ui/HelpPopover'
import { SettingsSection } from '../../components/ui/SettingsSection'
import { SwitchCard } from '../../components/ui/SwitchCard'
import { useDialog } from '../../hooks/useDialog'
import { useProviderMode } from '../../hooks/useProviderMode'
import { useSetting } from '../../hooks/useSetting'
import { type EditedPrompt, PromptEditDialog } from './PromptEditDialog'
import { PromptLibraryChoiceList } from './PromptLibraryChoiceList'

/**
 * Longest instruction outside Local mode, where `MAX_LOCAL_PROMPT_CHARS` takes its place. The
 * dialog accepts a text of exactly this length.
 */
const MAX_PROMPT_CHARS = 2000

/**
 * Gathers what the page shows in one read, so that the list, the selection and the notices agree
 * with each other. It stands outside the component and is therefore the same function on every
 * render. Prompts that fail `isListedPrompt` stay stored but do not appear.
 */
const readLibrary = () => ({
  prompts: getPrompts().filter(isListedPrompt),
  chosen: getChosenPromptId(),
  style: getDictationStyleMode(),
  isDefaultEdited: isGptPromptEdited(),
  skipsCleanText: getLocalCleanupFilterEnabled(),
})

/**
 * Picks the store by what was edited: the Default prompt, a saved prompt by its id, or a new one
 * when `edited` is undefined. Default has to be tested first, since it is truthy as well but is a
 * constant without an id.
 */
function savePrompt(edited: EditedPrompt, form: Pick<Prompt, 'name' | 'content'>): void {
  if (edited === DEFAULT_PROMPT) {
    saveGptPrompt(form.content)
    // Read back after saving instead of sending `form.content`, so that the update carries the
    // prompt that the settings now report. The save must therefore come first.
    sendSettingsUpdate('gptPrompt', getGptPrompt())
  } else if (edited) updatePrompt(edited.id, form)
  else addPrompt(form)
}

/**
 * Stores the choice for this page's next read and also sends it to the main process, which does
 * not learn of it from the store call here.
 */
function saveCleanupFilter(isOn: boolean): void {
  saveLocalCleanupFilterEnabled(isOn)
  sendSettingsUpdate(LOCAL_CLEANUP_FILTER_SETTINGS_KEY, isOn)
}

export function PromptLibraryPage() {
  const { t } = useTranslation(['promptLibrary', 'promptDropdown'])
  const isLocal = useProviderMode() === 'local'
  // The handlers below set no state in this component; the page shows their changes when
  // `useSetting` delivers a new snapshot.
  const { prompts, chosen, style, isDefaultEdited, skipsCleanText } = useSetting(readLibrary)
  // Asked for in Local mode only. The notice below tests for exactly false, so it stays hidden
  // while the answer is undefined instead of flashing up before it is known.
  const { isReady: hasTextModel } = useLocalLlm({ enabled: isLocal })
  // The target is what `savePrompt` receives: the Add button opens the dialog without one, which
  // means a new prompt. The dialog's key goes to the form as its React key, because the form reads
  // its target only on mount and would otherwise keep the previous text.
  const editDialog = useDialog<EditedPrompt>()
  // Holds the id of the prompt to delete. Nothing is deleted until the confirmation, and the
  // fallback in `onConfirm` merely covers the type of a dialog without a target.
  const deleteDialog = useDialog<string>()

  // A style is announced only while the prompt is Off: with 'casual' stored, choosing a prompt
  // hides the notice although the style is still in the snapshot. The clean-up switch needs three
  // things at once, namely Local mode, Default chosen and Default unedited, so saving an edited
  // text removes it and restoring the original brings it back.
  return (
    <Page
      title={t('page.title')}
      description={t(isLocal ? 'page.introLocal' : 'page.intro')}
      help={
        <HelpPopover label={t('page.title')} docs="core/prompts" contentClassName="max-w-75">
          {t('page.helpTooltip')}
        </HelpPopover>
      }
    >
      {isLocal && hasTextModel === false && (
        <Alert role="status">
          <Info className="text-accent-text" />
          <AlertDescription>
            {t('page.needsTextModel')}{' '}
            <Link to={MODELS_TAB} className={linkClasses}>
              {t('page.localModels')}
            </Link>
          </AlertDescription>
        </Alert>
      )}
      {style && chosen === OFF_PROMPT && (
        <Alert role="status">
          <Info className="text-accent-text" />
          <AlertDescription>
            {t('page.styleOn', { style: t(`promptDropdown:quickActions.${style}Label`) })}
          </AlertDescription>
        </Alert>
      )}
      <SettingsSection
        title={t('list.legend')}
        className="overflow-clip p-0"
        actions={
          <Button size="sm" onClick={() => editDialog.open()}>
            <Plus />
            {t('library.addPrompt')}
          </Button>
        }
      >
        <PromptLibraryChoiceList
          prompts={prompts}
          chosen={chosen}
          isDefaultEdited={isDefaultEdited}
          onChoose={chooseDictationPrompt}
          onEdit={editDialog.open}
          onDelete={deleteDialog.open}
        />
      </SettingsSection>
      {isLocal && chosen === DEFAULT_PROMPT && !isDefaultEdited && (
        <SwitchCard
          id="local-cleanup-filter"
          label={t('localFilter.label')}
          checked={skipsCleanText}
          onCheckedChange={saveCleanupFilter}
        />
      )}

      <PromptEditDialog
        key={editDialog.key}
        open={editDialog.isOpen}
        edited={editDialog.target}
        limit={isLocal ? MAX_LOCAL_PROMPT_CHARS : MAX_PROMPT_CHARS}
        onClose={editDialog.close}
        onSave={(form) => savePrompt(editDialog.target, form)}
      />
      <ConfirmDialog
        destructive
        open={deleteDialog.isOpen}
        title={t('deleteDialog.title')}
        message={t('deleteDialog.message')}
        cancelText={t('deleteDialog.cancel')}
        confirmText={t('deleteDialog.confirm')}
        onClose={deleteDialog.close}
        onConfirm={() => deletePrompt(deleteDialog.target ?? '')}
      />
    </Page>
  )
}
