/** The user's preferred spellings. */
import { normalizeLocalGlossary } from '../../shared/localAsrGlossary'
import { textKeyedRecord } from '../../shared/textKeyedRecord'
import { setting } from './setting'

export const DEFAULT_CUSTOM_GLOSSARY: Record<string, string> = {}
export const DEFAULT_SMART_GLOSSARY: string[] = []

/** Manual replacements, from recognised text to what is written instead. */
export const { get: getCustomGlossary, save: saveCustomGlossary } = setting<Record<string, string>>({
  key: 'custom_glossary',
  scope: 'account',
  stored: 'json',
  fallback: DEFAULT_CUSTOM_GLOSSARY,
  read: textKeyedRecord<string>,
})

/** Names and terms that the recognisers should know. */
export const { get: getSmartGlossary, save: saveSmartGlossary } = setting<string[]>({
  key: 'smart_glossary',
  scope: 'account',
  stored: 'json',
  fallback: DEFAULT_SMART_GLOSSARY,
  read: (stored) => (Array.isArray(stored) ? stored : []),
})

/** Whether the terms may leave the device. */
const liveSttGlossary = setting<'0' | '1'>({
  key: 'live_stt_glossary_enabled',
  scope: 'account',
  stored: 'text',
  fallback: '1',
  read: (stored) => (stored === '0' ? '0' : '1'),
})
export const getLiveSttGlossaryEnabled = () => liveSttGlossary.get() === '1'
export const saveLiveSttGlossaryEnabled = (isOn: boolean): void => void liveSttGlossary.save(isOn ? '1' : '0')

/** The terms sent to cloud speech services. */
export function getLiveSttGlossaryTerms(): string[] {
  if (!getLiveSttGlossaryEnabled()) return []
  const terms = getSmartGlossary().map((term: unknown) =>
    String(term ?? '')
      .replace(/\s+/g, ' ')
      .trim(),
  )
  return [...new Set(terms)].filter((term) => term.length >= 2 && term.length <= 80)
}

/** The terms for the on-device recogniser, which need no permission. */
export const getLocalAsrGlossaryTerms = (terms: unknown = getSmartGlossary()) => normalizeLocalGlossary(terms)
