import { stripWrappingQuotes } from '../../utils/textSanitizers'

export interface ContextAskResult {
  action: 'replace_selection' | 'show_answer'
  content: string
}

/** The managed cloud returns an object; a vendor's model returns text that should be JSON. */
export type ContextAskReply = string | { action?: unknown; content?: unknown; text?: unknown }

/** Only an explicit request to replace the selection is pasted. Everything else is shown. */
export function normalizeContextResult(
  reply: ContextAskReply,
  { hasSelection }: { hasSelection: boolean },
): ContextAskResult {
  const { action, content } =
    typeof reply === 'string'
      ? parseReply(reply)
      : {
          action: reply.action || 'replace_selection',
          content: typeof reply.content === 'string' ? reply.content : reply.text,
        }
  const text = typeof content === 'string' ? content.trim() : ''
  return action === 'replace_selection' && hasSelection
    ? { action, content: stripWrappingQuotes(text) }
    : { action: 'show_answer', content: text }
}

/** Models put fences or a remark around the JSON, or answer in prose. */
function parseReply(reply: string): { action?: unknown; content?: unknown } {
  try {
    return JSON.parse(reply.slice(reply.indexOf('{'), reply.lastIndexOf('}') + 1))
  } catch {
    return { content: reply }
  }
}
