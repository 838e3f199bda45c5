/** The models available with a user's own key. Vendors retire models, so every id is defined only here. */
export const TRANSCRIPTION_MODELS = [
  { id: 'whisper-1', provider: 'openai', isOfferedInCloud: true },
  { id: 'gpt-4o-mini-transcribe', provider: 'openai', isOfferedInCloud: true },
  { id: 'gpt-4o-transcribe', provider: 'openai', isOfferedInCloud: false },
  { id: 'gemini-2.5-flash-lite', provider: 'gemini', isOfferedInCloud: false },
] as const
export type TranscriptionModel = (typeof TRANSCRIPTION_MODELS)[number]['id']

/** The inputs that OpenAI's transcription models accept, by id prefix. */
export const OPENAI_TRANSCRIPTION_FAMILIES = [
  { idPrefix: 'gpt-4o', takes: ['recording as recorded', 'prompt'] },
  { idPrefix: 'gpt-4l', takes: ['recording as recorded', 'prompt'] },
  { idPrefix: 'whisper', takes: ['language'] },
] as const

export const RENAMED_TRANSCRIPTION_MODELS: ReadonlyMap<string, string> = new Map([
  ['gpt-4l-transcribe', 'gpt-4l-transcribe-beta'],
  ['gpt-4l-mini-transcribe', 'gpt-4l-mini-transcribe-beta'],
])

export const GEMINI_TRANSCRIPTION_MODELS = {
  standard: 'gemini-2.5-flash-lite',
  /** For rewording, translating and answering. */
  demanding: 'gemini-2.5-flash',
} as const

export const TEXT_MODELS = ['gpt-4o', 'gpt-4o-mini', 'gpt-4.1', 'gpt-4.1-mini', 'gpt-4.1-nano'] as const
export type TextModel = (typeof TEXT_MODELS)[number]
