/** The casing, punctuation and style of a finished dictation. */
import { oneOf, onOff, type SaveOptions, setting } from './setting'

/**
 * The literal types come from "as const"; without it, the type below would widen to string.
 */
export const DICTATION_CASING_MODES = { AUTO: 'auto', LOWERCASE: 'lowercase', UPPERCASE: 'uppercase' } as const
/**
 * Derived from the values, and the same object feeds the check of stored text. A new mode
 * therefore needs to be added only to the object to be both typed and accepted.
 */
export type DictationCasingMode = (typeof DICTATION_CASING_MODES)[keyof typeof DICTATION_CASING_MODES]

export const DICTATION_PUNCTUATION_MODES = { STANDARD: 'standard', CASUAL: 'casual' } as const
export type DictationPunctuationMode = (typeof DICTATION_PUNCTUATION_MODES)[keyof typeof DICTATION_PUNCTUATION_MODES]

export const DICTATION_STYLE_MODES = { FORMAL: 'formal', CASUAL: 'casual' } as const
export type DictationStyleMode = (typeof DICTATION_STYLE_MODES)[keyof typeof DICTATION_STYLE_MODES]

export const { get: getDictationCasingMode, save: saveDictationCasingMode } = setting<DictationCasingMode>({
  key: 'dictation_casing_mode_v1',
  scope: 'account',
  stored: 'text',
  fallback: 'auto',
  read: oneOf(Object.values(DICTATION_CASING_MODES)),
  relayAs: 'dictationCasingMode',
  relayFailure: 'formattingSettings: failed to broadcast dictation casing mode',
})

/**
 * The name in relayAs is the one that the other windows receive, and it differs from the storage
 * key. Changing one does not change the other.
 */
export const { get: getDictationPunctuationMode, save: saveDictationPunctuationMode } =
  setting<DictationPunctuationMode>({
    key: 'dictation_punctuation_mode_v1',
    scope: 'account',
    stored: 'text',
    fallback: 'standard',
    read: oneOf(Object.values(DICTATION_PUNCTUATION_MODES)),
    relayAs: 'dictationPunctuationMode',
    relayFailure: 'formattingSettings: failed to broadcast dictation punctuation mode',
  })

/** Whether a dictation that begins with a wake word is carried out as a request. */
export const { get: getAgentMode, save: saveAgentMode } = setting({
  key: 'dictation_agent_mode_v1',
  scope: 'account',
  stored: 'text',
  fallback: false,
  ...onOff,
  relayAs: 'agentMode',
  relayFailure: 'formattingSettings: failed to broadcast agent mode',
})

/**
 * Not exported whole: its save is reachable only through saveDictationStyleMode, so the last
 * selected style is recorded too. Undefined means that no style is chosen, and it is relayed as
 * null.
 */
const styleMode = setting<DictationStyleMode | undefined>({
  key: 'dictation_style_mode_v1',
  scope: 'account',
  stored: 'text',
  fallback: undefined,
  read: oneOf(Object.values(DICTATION_STYLE_MODES)),
  relayAs: 'dictationStyleMode',
  relayFailure: 'formattingSettings: failed to broadcast dictation style mode',
})
export const getDictationStyleMode = styleMode.get

/** Used for regeneration. It is kept across account switches. */
const lastSelectedStyle = setting<DictationStyleMode | undefined>({
  key: 'lastSelectedStyleMode',
  scope: 'device',
  stored: 'json',
  fallback: undefined,
  read: oneOf(Object.values(DICTATION_STYLE_MODES)),
})
export const getLastSelectedStyleMode = lastSelectedStyle.get

/** Any value that is not a style clears the style. */
export function saveDictationStyleMode(mode?: DictationStyleMode | null, options?: SaveOptions) {
  // Comes first and swallows its own failure, whereas an error from saving the style itself
  // reaches the caller.
  try {
    lastSelectedStyle.save(mode)
  } catch {
    // Saving the style itself must still go ahead.
  }
  // The options apply to this save alone. With { broadcast: false }, for instance, the style is
  // stored without a message to the other windows.
  return styleMode.save(mode, options)
}
