import type { ChatHistoryItem } from 'node-llama-cpp'
import type { LocalLlmRequest } from '../../../shared/localLlm'

export const CONTEXT_TOKENS = 8192
/** Room for what the chat template adds. */
const SPARE_TOKENS = 256

/**
 * Splits a request into history and prompt, and drops the oldest exchanges where it allows that. This is the only guard:
 * the runtime would silently cut the start of a text that is too long.
 */
export function fitRequest(
  { messages, maxTokens, trimHistory }: LocalLlmRequest,
  countTokens: (text: string) => number,
) {
  const prompt = messages.at(-1)?.content ?? ''
  const history = messages
    .slice(0, -1)
    .map(
      ({ role, content }): ChatHistoryItem =>
        role === 'assistant' ? { type: 'model', response: [content] } : { type: role, text: content },
    )
  while (countTokens(JSON.stringify(history) + prompt) + maxTokens + SPARE_TOKENS > CONTEXT_TOKENS) {
    if (!trimHistory || history.length < 3) throw new Error('selection-too-long')
    // The first item is the system instruction, which always stays.
    history.splice(1, 2)
  }
  return { history, prompt }
}
