/** The keys of the main process's settings store, each with its default. Dots in a key address nested objects. */
import { DEFAULT_HOTKEYS } from './hotkeys'
import { UI_LANGUAGES, type UiLanguage } from './uiLanguage'

export type MiddleClickMode = 'single' | 'double'

const MAIN_SETTING_DEFAULTS = {
  ...DEFAULT_HOTKEYS,
  /** The name under which earlier versions kept `promptHotkey`. */
  pauseHotkey: '',

  enableDoubleTapDictation: true,
  enableDoubleTapContextAction: true,
  enableMiddleClickDictation: false,
  middleClickDictationMode: 'double' as MiddleClickMode,
  middleClickDictationModeDefaultMigrated: false,
  caretContextCapitalization: true,
  /** `autoLaunchManager` overrides this default with true where the system has login items. */
  autoLaunchEnabled: false,

  /** Empty until the user has chosen one. */
  uiLanguage: '' as UiLanguage | '',
  'localMode.networkLockEnabled': false,
  /** The active on-device text model. Empty means the default one. */
  'localTextActions.modelId': '',
  /** Where a transcript was last saved. Empty means the Downloads folder. */
  fileExportLastFolder: '',
}

export type MainSettings = typeof MAIN_SETTING_DEFAULTS
export type MainSettingKey = keyof MainSettings
export const MAIN_SETTING_KEYS = Object.keys(MAIN_SETTING_DEFAULTS) as MainSettingKey[]

/** What pages may read and write by name. The store also holds the histories and the Local network lock. */
export const PAGE_WRITABLE_KEYS = [
  'uiLanguage',
  'recordHotkey',
  'cancelHotkey',
  'promptHotkey',
  'regenerateHotkey',
  'pasteLatestHotkey',
  'addToGlossaryHotkey',
  'enableDoubleTapDictation',
  'enableDoubleTapContextAction',
  'enableMiddleClickDictation',
  'middleClickDictationMode',
  'caretContextCapitalization',
] as const satisfies MainSettingKey[]
export const PAGE_READABLE_KEYS = [...PAGE_WRITABLE_KEYS, 'pauseHotkey'] as const satisfies MainSettingKey[]

export type PageWritableKey = (typeof PAGE_WRITABLE_KEYS)[number]
export type PageReadableKey = (typeof PAGE_READABLE_KEYS)[number]

const CHOICES: { [Key in MainSettingKey]?: readonly MainSettings[Key][] } = {
  middleClickDictationMode: ['single', 'double'],
  uiLanguage: UI_LANGUAGES,
}

/**
 * The file can be edited or imported, so a value of the wrong type or outside the allowed choices yields the default.
 */
export function readMainSetting<Key extends MainSettingKey>(key: Key, stored: unknown): MainSettings[Key] {
  const fallback = MAIN_SETTING_DEFAULTS[key]
  const value = stored as MainSettings[Key]
  return typeof value === typeof fallback && (CHOICES[key]?.includes(value) ?? true) ? value : fallback
}
