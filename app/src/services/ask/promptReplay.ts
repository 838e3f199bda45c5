/** The language-model request of an Ask, in the managed cloud or with the user's own key. */

import type { ContextPayload } from '../../shared/ask'
import { estimateTokensFromText } from '../../shared/contextSession'
import { createError, errorMessage } from '../../shared/errors'
import { withLimit } from '../../utils/withLimit'
import { processContextAskWithSupabase } from '../cloud/supabaseCloud'
import { askGeminiModel, askOpenAiModel, type ModelAnswer } from '../ownKey/languageModels'
import { getCachedOpenAIClient, withoutLongPauses } from '../ownKey/ownKeyClients'
import { getProviderMode } from '../providers'
import { getByokProvider } from '../settings/advancedSettings'
import { getActiveApiKey, getGeminiApiKey } from '../settings/apiSettings'
import { getAskMemories } from '../settings/askMemorySettings'
import { type ContextAskReply, type ContextAskResult, normalizeContextResult } from './contextAskResult'
import { buildContextAskUserMessage, CONTEXT_ASK_SYSTEM_MESSAGE, type ContextAskRequest } from './ownKeyAskMessages'

/**
 * Applies to the selection alone; the prompt, context items and conversation are not counted.
 * Exactly 1500 is still allowed.
 */
const MAX_CLIPBOARD_TOKENS = 1500
/**
 * Sent to OpenAI only; the Gemini request sets no limit of its own.
 */
const MAX_COMPLETION_TOKENS = 1200
/**
 * Covers everything that `send` does, including loading a client, not just the network request.
 */
const LONGEST_ANSWER_MS = 60_000

interface Question extends Partial<Pick<ContextPayload, 'contextItems' | 'conversation'>> {
  promptText: string
  selectedText?: string
}

export const isSelectionTooLong = (selection: string) => estimateTokensFromText(selection) > MAX_CLIPBOARD_TOKENS

/**
 * Checks the input, sends it by the route that the provider mode selects, and normalises the
 * reply. The result never has empty content: that is an error, so a caller cannot replace a
 * selection with nothing.
 */
export async function applyContextPrompt({
  promptText,
  selectedText = '',
  contextItems = [],
  conversation = [],
}: Question): Promise<ContextAskResult> {
  const prompt = promptText.trim()
  if (!prompt) throw createError('empty-prompt', 'Prompt text is empty.')
  // Checked before `send`, so a selection that is too long causes no request.
  if (isSelectionTooLong(selectedText)) {
    throw createError('clipboard-too-long', 'Clipboard text too long (max ~1500 tokens).')
  }
  // White space alone counts as no selection. Any other selection is passed on untrimmed, so its
  // indentation and line breaks survive.
  const currentSelection = selectedText.trim() ? selectedText : ''
  const request = { prompt, currentSelection, contextItems, conversation, memories: getAskMemories() }
  const reply = await withLimit('The answer', LONGEST_ANSWER_MS, send(request))
  // Must use the same `currentSelection` as the request, or a reply could replace a selection that
  // the model was told does not exist.
  const result = normalizeContextResult(reply, { hasSelection: currentSelection !== '' })
  if (!result.content) throw createError('empty-response', 'Prompt application returned empty output.')
  return result
}

/**
 * Not async, so the error for Local mode is thrown directly; it still reaches the caller as a
 * rejection because `applyContextPrompt` is async. The managed cloud gets the structured request,
 * while the user's own key needs it written out as one message.
 */
function send(request: ContextAskRequest): Promise<ContextAskReply> {
  const mode = getProviderMode()
  if (mode === 'local') throw createError('local-mode-cloud-blocked', 'Cloud Ask is unavailable in Local')
  if (mode === 'cloud') return askManagedCloud(request)
  const message = buildContextAskUserMessage(request)
  return getByokProvider() === 'gemini' ? askGemini(message) : askOpenAi(message)
}

async function askManagedCloud(request: ContextAskRequest): Promise<ContextAskReply> {
  try {
    // The `await` is needed: a promise returned without it would reject outside this `try`, and
    // the error would keep its original code.
    return await processContextAskWithSupabase(request)
  } catch (error) {
    // The message text is the only sign of this case. Other errors pass through unchanged, with
    // their own codes.
    if (!errorMessage(error).includes('Content too long')) throw error
    throw createError('content-too-long', 'Prompt and clipboard text are too long (max ~1500 tokens).')
  }
}

const missingApiKey = () => createError('API_KEY_MISSING', 'No API key configured.')

async function askGemini(message: string): Promise<string> {
  const apiKey = getGeminiApiKey()
  if (!apiKey) throw missingApiKey()
  // Unlike `askOpenAi`, this reads only the text: a cut-off answer is already rejected inside
  // `askGeminiModel`.
  const { text } = await askGeminiModel(apiKey, {
    contents: [{ role: 'user', parts: [{ text: message }] }],
    config: { systemInstruction: CONTEXT_ASK_SYSTEM_MESSAGE, responseMimeType: 'application/json' },
  })
  return text
}

async function askOpenAi(message: string): Promise<string> {
  const apiKey = getActiveApiKey()
  if (!apiKey) throw missingApiKey()
  // Wrapped so that a long `Retry-After` from the server does not hold up the Ask.
  const request = askOpenAiModel(withoutLongPauses(await getCachedOpenAIClient(apiKey)), {
    messages: [
      { role: 'system', content: CONTEXT_ASK_SYSTEM_MESSAGE },
      { role: 'user', content: message },
    ],
    response_format: { type: 'json_object' },
    max_completion_tokens: MAX_COMPLETION_TOKENS,
  })
  return wholeText(await request)
}

/** Truncated JSON is unusable. */
function wholeText({ text, isCutOff }: ModelAnswer): string {
  if (isCutOff) throw createError('prompt-error', 'The answer was cut off at the token limit.')
  return text
}
