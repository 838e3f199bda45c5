import type { ProviderMode } from '../providers'

const FEATURES = {
  DICTATION: 'dictation',
  GLOSSARY: 'glossary',
  VOICE_COMMANDS: 'voice-commands',
  HISTORY: 'history',
  PROMPTS: 'prompts',
  ASK: 'ask',
  CONTEXT_ACTIONS: 'context-actions',
  LOCAL_TEXT_ACTIONS: 'local-text-actions',
  TRANSLATION: 'translation',
  MEMORY: 'memory',
  FILE_TRANSCRIPTION: 'file-transcription',
  CLOUD_USAGE_STATS: 'cloud-usage-stats',
  REGION_ROUTING: 'region-routing',
} as const
export type Feature = (typeof FEATURES)[keyof typeof FEATURES]

const ACCESS = {
  AVAILABLE: 'available',
  /** Shown with an explanation and a way to Cloud mode. */
  UPSELL: 'upsell',
  /** Planned for Local mode. */
  COMING_SOON: 'coming-soon',
  /** Not applicable in Local mode. */
  HIDDEN: 'hidden',
} as const
export type Access = (typeof ACCESS)[keyof typeof ACCESS]

const accessInLocalMode = new Map<string, Access>([
  ['dictation', 'available'],
  ['glossary', 'available'],
  ['voice-commands', 'available'],
  ['history', 'available'],
  ['prompts', 'available'],
  ['context-actions', 'available'],
  ['local-text-actions', 'available'],
  ['file-transcription', 'available'],
  ['ask', 'upsell'],
  ['translation', 'upsell'],
  ['memory', 'upsell'],
])

/** How the interface offers a feature. Pages call this instead of checking the service mode themselves. */
export function getFeatureAccess(feature: string, { providerMode }: { providerMode: ProviderMode }): Access {
  if (providerMode !== 'local') return 'available'
  return accessInLocalMode.get(feature) ?? 'hidden'
}
