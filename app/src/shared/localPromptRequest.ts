/** The request that rewrites a dictation on the device. The window validates with it; the main process builds and runs it. */
import { createError } from './errors'
import type { LocalLlmRequest } from './localLlm'

export const MAX_LOCAL_PROMPT_CHARS = 8000
const MAX_LOCAL_PROMPT_TEXT_CHARS = 24_000
const MAX_ANSWER_TOKENS = 2048

const hasText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== ''

/** The model sees the instruction and the text exactly as given, and nothing else. */
export function buildLocalPromptRequest(text: unknown, prompt: unknown): LocalLlmRequest {
  if (!hasText(text) || !hasText(prompt)) throw createError('local-prompt-empty')
  if (text.length > MAX_LOCAL_PROMPT_TEXT_CHARS || prompt.length > MAX_LOCAL_PROMPT_CHARS) {
    throw createError('local-prompt-too-long')
  }
  return {
    messages: [
      { role: 'system', content: prompt },
      { role: 'user', content: text },
    ],
    maxTokens: MAX_ANSWER_TOKENS,
  }
}
