/*
 * Shows a recorder field for each hotkey action and saves what the user records. A new hotkey is
 * compared with the stored ones, saved and put into effect, and then the desktop API is asked
 * whether it was refused. In that case the previous hotkey is saved again and the field says why.
 * One state names the action being recorded, so at most one field records at a time, with the
 * shortcuts suspended meanwhile. Another holds the last rejection, which the field shows ahead of
 * any refusal of its stored hotkey.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { toast } from 'sonner'
import * as settings from '../../../../services/settings'
import { raise } from '../../../../services/windowEvents'
import { findHotkeyProblem } from '../../../../shared/hotkeyProblem'
import type { HotkeyRefusal } from '../../../../shared/hotkeys'
import { isMac } from '../../../../shared/operatingSystem'
import { Button } from '../../../components/ui/Button'
import { HelpPopover } from '../../../components/ui/HelpPopover'
import { useMainSetting } from '../../../hooks/useSetting'
import { hotkeyKeys, hotkeyText } from '../../../i18n/hotkeyText'
import { SettingsGroupCard } from '../SettingsGroupCard'
import { saveOrReport } from '../saveOrReport'
import { HotkeyRecorderInput } from './HotkeyRecorderInput'
import type { RecordingProblem } from './hotkeyRecording'

/**
 * The names here form the Action type and are also the translation keys of the field labels, so
 * renaming one needs a change to the texts as well.
 */
const savers = {
  record: settings.saveRecordHotkey,
  cancel: settings.saveCancelHotkey,
  prompt: settings.savePromptHotkey,
  regenerate: settings.saveRegenerateHotkey,
  pasteLatest: settings.savePasteLatestHotkey,
  addToGlossary: settings.saveAddToGlossaryHotkey,
}
type Action = keyof typeof savers
/** Such as a non-breaking space. */
const INVISIBLE = /^[\p{Z}\p{Cf}]+$/u
/**
 * Used for the texts that list the modifiers, not for checking a recording.
 */
const MODIFIERS = isMac ? 'Command+Option+Shift+Control' : 'Control+Alt+Shift+Super'

const readHotkeys = async (): Promise<Record<Action, string>> => ({
  record: await settings.getRecordHotkey(),
  cancel: await settings.getCancelHotkey(),
  prompt: await settings.getPromptHotkey(),
  regenerate: await settings.getRegenerateHotkey(),
  pasteLatest: await settings.getPasteLatestHotkey(),
  addToGlossary: await settings.getAddToGlossaryHotkey(),
})

/**
 * Pairs the stored hotkeys with the reasons why some are refused. An accepted hotkey gets no
 * entry, so an empty refusals object means that all are accepted.
 */
async function readHotkeysInEffect() {
  const hotkeys = await readHotkeys()
  const refusals: Partial<Record<Action, HotkeyRefusal>> = {}
  for (const [action, hotkey] of Object.entries(hotkeys) as [Action, string][]) {
    const refusal = await window.desktopAPI.getHotkeyRefusal(hotkey)
    if (refusal) refusals[action] = refusal
  }
  return { hotkeys, refusals }
}

/** Saves, puts the stored hotkeys into effect and tells every window. Returns whether the save succeeded. */
async function apply(save: () => Promise<void>, recordHotkey?: string): Promise<boolean> {
  const isSaved = await saveOrReport(save)
  // Also after a failure: a reset may have stored some of the keys.
  window.desktopAPI.reregisterShortcuts()
  window.desktopAPI.broadcastHotkeyChange()
  // Listeners learn of a new record hotkey only if it was stored. After a failure the event
  // carries no detail, and after a change to another action recordHotkey is undefined.
  raise('hotkeys-changed', isSaved ? { recordHotkey } : undefined)
  return isSaved
}

export function HotkeysSection() {
  const { t } = useTranslation('settings', { keyPrefix: 'interface.hotkeys' })
  // Both are undefined until the first read ends; the fields then have neither a value nor a
  // refusal to show.
  const { hotkeys, refusals } = useMainSetting(readHotkeysInEffect) ?? {}
  const [recording, setRecording] = useState<Action>()
  /** Why the keys that were recorded last were not saved. */
  const [rejection, setRejection] = useState<{ action: Action; message: string }>()

  // A registered hotkey would run its action and never reach the field.
  useEffect(() => {
    if (!recording) return
    window.desktopAPI.setShortcutsSuspended(true)
    // Runs when recording ends, when another field takes over and when the section unmounts, so
    // leaving the page in the middle of a recording does not keep the shortcuts suspended.
    return () => window.desktopAPI.setShortcutsSuspended(false)
  }, [recording])

  function explain(problem: HotkeyRefusal | RecordingProblem | 'copyPaste', hotkey: string): string {
    // A problem given as a string is the last part of a translation key. Otherwise it carries the
    // character that the message names.
    if (typeof problem === 'string') return t(`errors.${problem}`, { modifierKeys: hotkeyKeys(MODIFIERS).join('/') })
    const { character } = problem
    // An invisible character would leave a gap in the message, so it has a text of its own.
    return INVISIBLE.test(character)
      ? t('errors.typesSpace', { hotkey: hotkeyText(hotkey) })
      : t('errors.typesCharacter', { hotkey: hotkeyText(hotkey), character })
  }

  // The fixed id makes a second success replace the first toast instead of stacking on it.
  const confirm = () => toast.success(t('successTitle'), { id: 'hotkeys-saved', description: t('successDesc') })

  async function changeHotkey(action: Action, hotkey: string) {
    // Read again, since a key can be recorded before the fields have their values.
    const stored = await readHotkeys()
    const reject = (message: string) => setRejection({ action, message })
    // Serves for the new hotkey and for putting the old one back, so both are registered and
    // broadcast alike.
    const save = (keys: string) => apply(() => savers[action](keys), action === 'record' ? keys : undefined)

    const problem = findHotkeyProblem(action, hotkey, stored)
    // The object form means that another action has the hotkey, and takenBy is translated like a
    // field label to name it.
    if (typeof problem === 'object') return reject(t('errors.taken', { name: t(problem.takenBy) }))
    if (problem) return reject(explain(problem, hotkey))
    if (!(await save(hotkey))) return
    // Asked only after save, which has the shortcuts registered again first.
    const refusal = await window.desktopAPI.getHotkeyRefusal(hotkey)
    if (!refusal) return confirm()
    // Uses the value read before the save. If Control+Shift+K was stored and a new Control+Alt+Q
    // is refused, Control+Shift+K is stored again, while the message still names Control+Alt+Q.
    await save(stored[action])
    reject(explain(refusal, hotkey))
  }

  async function restoreDefaults() {
    setRejection(undefined)
    // The reset covers the record hotkey too, so its default is passed on for the event. A failed
    // reset ends here without a success message.
    if (!(await apply(settings.resetHotkeysToDefault, settings.DEFAULT_RECORD_HOTKEY))) return
    const { refusals } = await readHotkeysInEffect()
    // Their fields say why they are not active.
    if (!Object.keys(refusals).length) confirm()
  }

  function findError(action: Action): string | undefined {
    // The rejection concerns the keys just recorded and the refusal the stored hotkey, so the
    // newer message wins.
    if (rejection?.action === action) return rejection.message
    const refusal = refusals?.[action]
    return refusal && hotkeys && explain(refusal, hotkeys[action])
  }

  // Called as a function, not used as a component. A component defined in here would be a new type
  // on every render, and React would remount its field and lose the recording.
  const field = (action: Action, helperText?: string) => (
    <HotkeyRecorderInput
      label={t(action)}
      helperText={helperText}
      error={findError(action)}
      value={hotkeys?.[action]}
      isRecording={recording === action}
      onStartRecording={() => {
        // Clears the message of the last attempt, whichever field it belonged to.
        setRejection(undefined)
        setRecording(action)
      }}
      onStopRecording={() => setRecording(undefined)}
      onChange={(hotkey) => changeHotkey(action, hotkey)}
      onRefuse={(problem) => setRejection({ action, message: explain(problem, '') })}
    />
  )

  return (
    <SettingsGroupCard
      title={t('title')}
      actions={
        <Button variant="ghost" size="sm" className="-my-1" onClick={restoreDefaults}>
          {t('reset')}
        </Button>
      }
    >
      <p className="text-[0.8125rem] text-muted">
        {t('desc', { modifierKeysText: `(${hotkeyKeys(MODIFIERS).join(', ')})` })}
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
