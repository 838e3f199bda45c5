import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import * as settings from '../../../../services/settings'
import { raise } from '../../../../services/windowEvents'
import { isMacPromptChordHotkey, isValidHotkey } from '../../../../shared/hotkeys'
import { isMac } from '../../../../shared/operatingSystem'
import { Button } from '../../../components/ui/Button'
import { HelpPopover } from '../../../components/ui/HelpPopover'
import { useMainSetting } from '../../../hooks/useSetting'
import { SettingsGroupCard } from '../SettingsGroupCard'
import { saveOrReport } from '../saveOrReport'
import { HotkeyRecorderInput } from './HotkeyRecorderInput'
import { isSameHotkey } from './hotkeyRecording'

const savers = {
  record: settings.saveRecordHotkey,
  cancel: settings.saveCancelHotkey,
  prompt: settings.savePromptHotkey,
  regenerate: settings.saveRegenerateHotkey,
  pasteLatest: settings.savePasteLatestHotkey,
  addToGlossary: settings.saveAddToGlossaryHotkey,
}
type Action = keyof typeof savers
const ACTIONS = Object.keys(savers) as Action[]

const readHotkeys = async (): Promise<Record<Action, string>> => ({
  record: await settings.getRecordHotkey(),
  cancel: await settings.getCancelHotkey(),
  prompt: await settings.getPromptHotkey(),
  regenerate: await settings.getRegenerateHotkey(),
  pasteLatest: await settings.getPasteLatestHotkey(),
  addToGlossary: await settings.getAddToGlossaryHotkey(),
})

export function HotkeysSection() {
  const { t } = useTranslation('settings', { keyPrefix: 'interface.hotkeys' })
  const hotkeys = useMainSetting(readHotkeys)
  const [recording, setRecording] = useState<Action>()
  const [refusal, setRefusal] = useState<{ action: Action; message: string }>()

  async function apply(save: () => Promise<void>, recordHotkey?: string) {
    setRefusal(undefined)
    const isSaved = await saveOrReport(save)
    // Also after a failure: a reset may have stored some of the keys.
    window.desktopAPI.reregisterShortcuts()
    window.desktopAPI.broadcastHotkeyChange()
    raise('hotkeys-changed', isSaved ? { recordHotkey } : undefined)
    if (isSaved) toast.success(t('successTitle'), { id: 'hotkeys-saved', description: t('successDesc') })
  }

  function changeHotkey(action: Action, hotkey: string) {
    const owner = ACTIONS.find((other) => other !== action && hotkeys && isSameHotkey(hotkeys[other], hotkey, isMac))
    if (!isValidHotkey(hotkey)) setRefusal({ action, message: t('errors.unsupported') })
    else if (owner) setRefusal({ action, message: t('errors.taken', { name: t(owner) }) })
    else void apply(() => savers[action](hotkey), action === 'record' ? hotkey : undefined)
  }

  const field = (action: Action, helperText?: string) => (
    <HotkeyRecorderInput
      label={t(action)}
      helperText={helperText}
      error={refusal?.action === action ? refusal.message : undefined}
      value={isMacPromptChordHotkey(hotkeys?.[action]) ? 'Control+Option' : hotkeys?.[action]}
      isRecording={recording === action}
      onStartRecording={() => {
        setRefusal(undefined)
        setRecording(action)
      }}
      onStopRecording={() => setRecording(undefined)}
      onChange={(hotkey) => changeHotkey(action, hotkey)}
    />
  )

  return (
    <SettingsGroupCard
      title={t('title')}
      actions={
        <Button
          variant="ghost"
          size="sm"
          className="-my-1"
          onClick={() => apply(settings.resetHotkeysToDefault, settings.DEFAULT_RECORD_HOTKEY)}
        >
          {t('reset')}
        </Button>
      }
    >
      <p className="text-[0.8125rem] text-muted">
        {t('desc', { modifierKeysText: isMac ? '(⌘, ⌥, ⇧, Control)' : '(Ctrl, Alt, Shift, Win)' })}
      </p>
      <Group title={t('groupRecording')}>
        {field('record')}
        {field('cancel')}
      </Group>
      <Group title={t('groupContext')} help={<HelpPopover label={t('askHelpAria')}>{t('askHelp')}</HelpPopover>}>
        {field('prompt', isMac ? `${t('promptHelp')} ${t('promptHelpMacDefault')}` : t('promptHelp'))}
      </Group>
      <Group title={t('groupTranscript')}>
        {field('regenerate', t('regenerateHelp'))}
        {field('pasteLatest', t('pasteLatestHelp'))}
        {field('addToGlossary', t('addToGlossaryHelp'))}
      </Group>
    </SettingsGroupCard>
  )
}

const Group = ({ title, help, children }: { title: string; help?: ReactNode; children: ReactNode }) => (
  <div className="grid gap-3">
    <div className="flex h-4 items-center gap-1">
      <h3 className="text-xs font-medium tracking-wide text-muted uppercase">{title}</h3>
      {help}
    </div>
    {children}
  </div>
)
