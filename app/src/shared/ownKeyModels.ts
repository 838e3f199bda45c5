/**
 * The models available with a user's own key, each provider's default first. Vendors retire models every few months; this
 * table is all that a release must then change.
 */
export const OWN_KEY_MODELS: readonly OwnKeyModel[] = [
  {
    id: 'gpt-transcribe',
    label: 'GPT Transcribe',
    provider: 'openai',
    abilities: ['transcribe'],
    predecessors: ['whisper-1', 'gpt-4o-transcribe', 'gpt-4o-mini-transcribe'],
    price: { perMinute: 0.0045 },
  },
  {
    id: 'gpt-6-luna',
    label: 'GPT-6 Luna',
    provider: 'openai',
    abilities: ['write'],
    predecessors: ['gpt-4o', 'gpt-4o-mini', 'gpt-4.1', 'gpt-4.1-mini', 'gpt-4.1-nano'],
    price: { input: 0.0001, output: 0.0005 },
  },
  {
    id: 'gemini-3.5-flash-lite',
    label: 'Gemini 3.5 Flash-Lite',
    provider: 'gemini',
    abilities: ['transcribe', 'write', 'style'],
    predecessors: ['gemini-2.5-flash-lite'],
    price: { input: 0.0003, output: 0.0025 },
  },
]

export interface OwnKeyModel {
  id: string
  /** The vendor's name for it, in every language. */
  label: string
  provider: 'openai' | 'gemini'
  abilities: readonly Ability[]
  /** The models that it replaces. A stored choice of one of them counts as this one. */
  predecessors: readonly string[]
  /** In US dollars, per minute of audio or per 1,000 tokens. */
  price: { perMinute: number } | { input: number; output: number }
}

/** "style": applies the dictation styles and agent mode while it transcribes. */
type Ability = 'transcribe' | 'write' | 'style'

/** Undefined for an id that was never offered for this. */
export const findOwnKeyModel = (ability: Ability, id: unknown): OwnKeyModel | undefined =>
  OWN_KEY_MODELS.find(
    (model) => model.abilities.includes(ability) && [model.id, ...model.predecessors].some((known) => known === id),
  )

export const ownKeyModelsOf = (provider: OwnKeyModel['provider'], ability: Ability): OwnKeyModel[] =>
  OWN_KEY_MODELS.filter((model) => model.provider === provider && model.abilities.includes(ability))

/** The preferred model if it is this provider's, or else the provider's default. */
export function chooseOwnKeyModel(provider: OwnKeyModel['provider'], ability: Ability, preferredId?: unknown): string {
  const preferred = findOwnKeyModel(ability, preferredId)
  const [standard] = ownKeyModelsOf(provider, ability)
  if (!standard) throw new Error(`No ${provider} model can ${ability}`)
  return preferred?.provider === provider ? preferred.id : standard.id
}
