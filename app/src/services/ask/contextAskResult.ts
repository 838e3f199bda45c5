import { stripWrappingQuotes } from '../../utils/textSanitizers'

export interface ContextAskResult {
  action: 'replace_selection' | 'show_answer'
  content: string
}

/** The managed cloud answers a record, a vendor's model a text that should be JSON. */
export type ContextAskReply = string | { action?: unknown; content?: unknown; text?: unknown }

/** Anything but a clear request to replace a selection is shown, never pasted. */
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
