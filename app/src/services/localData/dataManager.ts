/** Gathers the active account's data into one record, and restores such a record. Both are synchronous. */
import { type AppDataSnapshot, DATA_CATEGORIES, type DataCategory } from '../../shared/appData'
import { isCloudProviderMode } from '../providers'
import * as settings from '../settings'
import { getAskMemories, saveAskMemories } from '../settings/askMemorySettings'
import { persistSnapshotNow, withoutSnapshotWrites } from '../settings/persistentSnapshot'
import { raise } from '../windowEvents'

interface Field {
  category: DataCategory
  /** Its key in the window storage. */
  key?: string
  read(): unknown
  /** Each saver validates its value. */
  restore(value: never): unknown
}

const field = (category: DataCategory, key: string | undefined, read: Field['read'], restore: Field['restore']) => ({
  category,
  key,
  read,
  restore,
})
const quietly = { broadcast: false }

/** The order matters: the Local prompt choice needs the prompts, and turning Local prompts on removes the dictation style. */
const FIELDS: Record<string, Field> = {
  // Broadcast, so that it overtakes an update with the default prompts that may still be on its way to the windows.
  prompts: field('ai_brain', 'prompts', settings.getStoredPrompts, settings.replacePrompts),
  localActivePromptId: field(
    'ai_brain',
    'local_active_prompt_id',
    () => settings.getActivePromptIdFor('local'),
    (id) => settings.setActivePromptFor('local', id, quietly),
  ),
  // Empty while it is not edited. The built-in text would count as an edit once a later version has another.
  gptPrompt: field(
    'ai_brain',
    'default_prompt',
    () => (settings.isGptPromptEdited() ? settings.getGptPrompt() : ''),
    settings.saveGptPrompt,
  ),
  localCleanupFilter: field(
    'ai_brain',
    'local_cleanup_filter_enabled',
    settings.getLocalCleanupFilterEnabled,
    settings.saveLocalCleanupFilterEnabled,
  ),
  enableGpt: field(
    'ai_brain',
    'enable_gpt',
    () => settings.getEnableGptFor('cloud'),
    (isOn) => settings.saveEnableGptFor('cloud', isOn, quietly),
  ),
  localEnableGpt: field('ai_brain', 'local_enable_gpt', settings.getLocalEnableGpt, (isOn) =>
    settings.saveEnableGptFor('local', isOn, quietly),
  ),
  enableContext: field('ai_brain', 'enable_context', settings.getEnableContext, settings.saveEnableContext),
  askMemory: field('ai_brain', 'ask_memory', getAskMemories, saveAskMemories),

  customGlossary: field('vocabulary', 'custom_glossary', settings.getCustomGlossary, settings.saveCustomGlossary),
  smartGlossary: field('vocabulary', 'smart_glossary', settings.getSmartGlossary, settings.saveSmartGlossary),
  customCommands: field('vocabulary', 'custom_commands', settings.getCustomCommands, (commands) => {
    settings.saveCustomCommands(commands)
    // Stored even when empty: sync takes commands without an alias map for a lost list.
    settings.saveCustomCommandAliases(settings.getCustomCommandAliases())
  }),
  customCommandAliases: field(
    'vocabulary',
    'custom_command_aliases',
    settings.getCustomCommandAliases,
    settings.saveCustomCommandAliases,
  ),

  // The main process stores it, and the history module asks for its own writes.
  transcriptionHistory: field('history', undefined, settings.getTranscriptionHistory, (entries) => {
    settings.saveTranscriptionHistory(entries)
    raise('transcription-history-updated')
  }),
  historyRegenerateMode: field(
    'history',
    'history_regenerate_mode',
    settings.getHistoryRegenerateMode,
    settings.saveHistoryRegenerateMode,
  ),

  language: field('settings', 'whisper_language', settings.getLanguage, settings.saveLanguage),
  languageHints: field('settings', 'whisper_language_hints_v1', settings.getLanguageHints, settings.saveLanguageHints),
  soundVolume: field('settings', 'sound_volume', settings.getSoundVolume, settings.saveSoundVolume),
  preferredMicrophoneDevice: field(
    'settings',
    'preferred_microphone_device_v1',
    settings.getPreferredMicrophoneDevice,
    settings.savePreferredMicrophoneDevice,
  ),
  preferredGptModel: field(
    'settings',
    'preferred_gpt_model',
    settings.getPreferredGptModel,
    settings.savePreferredGptModel,
  ),
  preferredWhisperModel: field(
    'settings',
    'preferred_whisper_model',
    settings.getPreferredWhisperModel,
    settings.savePreferredWhisperModel,
  ),
  fileTranscriptionSourceLanguage: field(
    'settings',
    'file_transcription_source_language',
    settings.getFileTranscriptionSourceLanguage,
    settings.saveFileTranscriptionSourceLanguage,
  ),
  microphoneEdge: field('settings', 'microphone_edge', settings.getMicrophoneEdge, settings.saveMicrophoneEdge),
  microphoneEdgeOffset: field(
    'settings',
    'microphone_edge_offset',
    settings.getMicrophoneEdgeOffset,
    settings.saveMicrophoneEdgeOffset,
  ),
  autoLaunchEnabled: field(
    'settings',
    'autoLaunchEnabled',
    settings.getAutoLaunchEnabled,
    settings.saveAutoLaunchEnabled,
  ),
  dictationStyleMode: field(
    'settings',
    'dictation_style_mode_v1',
    settings.getDictationStyleMode,
    settings.saveDictationStyleMode,
  ),
  agentMode: field('settings', 'dictation_agent_mode_v1', settings.getAgentMode, settings.saveAgentMode),
  enablePersistentStorage: field(
    'settings',
    'persistent_storage_enabled',
    settings.getEnablePersistentStorage,
    settings.saveEnablePersistentStorage,
  ),

  usageStats: field('usage', 'usage_stats_v1', settings.getUsageStats, settings.replaceUsageStats),
}

export const SNAPSHOT_STORAGE_KEYS = new Set(Object.values(FIELDS).flatMap(({ key }) => key ?? []))

/** In Cloud mode the backend keeps the usage. */
export const isKeptHere = (category: DataCategory): boolean => !(category === 'usage' && isCloudProviderMode())

/** The categories of which a snapshot holds anything. */
export const categoriesIn = (data: AppDataSnapshot): DataCategory[] =>
  Object.values(DATA_CATEGORIES).filter((category) =>
    Object.entries(FIELDS).some(([name, field]) => field.category === category && data[name] !== undefined),
  )

/** No categories means all. */
export function aggregateAllData(categories?: readonly DataCategory[] | null): AppDataSnapshot {
  const isWanted = (category: DataCategory) =>
    (!categories?.length || categories.includes(category)) && isKeptHere(category)
  const wanted = Object.entries(FIELDS).filter(([, { category }]) => isWanted(category))
  // Some getters repair what they read.
  return withoutSnapshotWrites(() => Object.fromEntries(wanted.map(([name, { read }]) => [name, read()])))
}

/**
 * Saves the fields that are present and differ from what is stored; null is a value. When one cannot be saved, the earlier ones
 * are put back. `namespace` is the account that the data was read for: with another one active, nothing is restored.
 */
export function restoreAllData(data: AppDataSnapshot, namespace: string): void {
  if (namespace !== settings.getStorageNamespace()) throw new Error('The account has changed since the data was read.')
  const undoSteps: (() => void)[] = []
  try {
    withoutSnapshotWrites(() => {
      for (const [name, { read, restore }] of Object.entries(FIELDS)) {
        if (data[name] === undefined) continue
        const before = read()
        if (JSON.stringify(before) === JSON.stringify(data[name])) continue
        restore(data[name] as never)
        undoSteps.unshift(() => restore(before as never))
      }
    })
  } catch (error) {
    for (const undo of undoSteps) undo()
    throw error
  }
  if (!undoSteps.length) return
  raise('settings-changed')
  raise('local-data-replaced')
  void persistSnapshotNow()
}
