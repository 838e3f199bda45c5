/** Rewrites a finished dictation with the user's prompt, using their own API key. */
import { type HistoryEntry, isOnDeviceHistoryEntry } from '../../shared/historyEntry'
import { GEMINI_TRANSCRIPTION_MODELS } from '../../shared/ownKeyModels'
import { stripWrappingQuotes } from '../../utils/textSanitizers'
import { enhanceTextWithSupabase } from '../cloud/supabaseCloud'
import { createGeminiClient, getCachedOpenAIClient } from '../ownKey/ownKeyClients'
import { getProviderMode } from '../providers'
import { getByokProvider, getPreferredGptModel } from '../settings/advancedSettings'
import { getActiveApiKey, getGeminiApiKey } from '../settings/apiSettings'
import { getActivePrompt, getEnableContext, getEnableGpt, getGptPrompt } from '../settings/gptSettings'
import { getTranscriptionHistory } from '../settings/historySettings'
import { recordCompletionUsage } from '../usage/usageStats'

/** Kept low because the paste waits for this request. */
const TRIES = 2
const LONGEST_TRY_MS = 15_000

/** A truncated answer is flagged so that it never replaces the full dictation. */
interface ModelAnswer {
  text?: string | null
  isCutOff?: boolean
}

interface Model {
  /** Used in log messages. */
  name: string
  service: string
  /** Resolves to undefined when no API key is set. */
  ask: (text: string) => Promise<ModelAnswer | undefined>
}

/** Returns the text unchanged if the request fails or the answer is empty or truncated. */
export async function enhanceWithContext(text: string): Promise<string> {
  if (!getEnableGpt()) return text
  const { name, service, ask } = chooseModel()
  try {
    const answer = await ask(text)
    if (!answer) return text
    const enhanced = answer.isCutOff ? '' : stripWrappingQuotes(answer.text ?? '')
    if (!enhanced) {
      const flaw = answer.isCutOff ? 'an unfinished' : 'empty'
      console.warn(`${name} returned ${flaw} output. Falling back to original text.`)
      return text
    }
    console.log(`${name} applied`, {
      isContextOn: getProviderMode() !== 'cloud' && getEnableContext(),
      inputLength: text.length,
      outputLength: enhanced.length,
    })
    return enhanced
  } catch (error) {
    console.error(`Error enhancing text with ${service}:`, error)
    return text
  }
}

/** Reads the settings again, because they may have changed since the caller checked them. */
function chooseModel(): Model {
  if (getProviderMode() === 'cloud')
    return { name: 'Cloud GPT enhancement', service: 'cloud API', ask: askManagedCloud }
  if (getByokProvider() === 'gemini') return { name: 'Gemini enhancement', service: 'Gemini', ask: askGemini }
  return { name: `GPT enhancement for model ${getPreferredGptModel()}`, service: 'GPT', ask: askOpenAi }
}

const getPrompt = () => getActivePrompt() || getGptPrompt()

/** Earlier dictations are never sent to the managed cloud as context. */
const askManagedCloud = (text: string) => enhanceTextWithSupabase(text, getPrompt(), false, [])

async function askOpenAi(text: string): Promise<ModelAnswer | undefined> {
  const apiKey = getActiveApiKey()
  if (!apiKey) {
    console.warn('No API key available for GPT enhancement.')
    return undefined
  }
  const client = await getCachedOpenAIClient(apiKey)
  const request =
    'Process the following transcribed text according to the system instructions and return only the processed text ' +
    `without any surrounding quotes, code fences, or commentary:\n\n${text}`
  const model = getPreferredGptModel()
  const { choices, usage } = await client.chat.completions.create(
    {
      model,
      messages: [
        { role: 'system', content: writeInstruction('in the user prompt') },
        { role: 'user', content: describeContext() + request },
      ],
      max_completion_tokens: 2000,
    },
    { timeout: LONGEST_TRY_MS, maxRetries: TRIES - 1 },
  )
  recordCompletionUsage({
    apiKey,
    model,
    promptTokens: usage?.prompt_tokens,
    completionTokens: usage?.completion_tokens,
  })
  return { text: extractAssistantText(choices[0]?.message), isCutOff: choices[0]?.finish_reason === 'length' }
}

async function askGemini(text: string): Promise<ModelAnswer | undefined> {
  const apiKey = getGeminiApiKey()
  if (!apiKey) {
    console.warn('No Gemini API key available for enhancement.')
    return undefined
  }
  const client = await createGeminiClient(apiKey)
  const request =
    'Process the following transcribed text and return only the processed text without any surrounding quotes, code ' +
    `fences, or commentary:\n\n${text}`
  const answer = await client.models.generateContent({
    model: GEMINI_TRANSCRIPTION_MODELS.standard,
    contents: [{ role: 'user', parts: [{ text: writeInstruction('below') }, { text: describeContext() + request }] }],
    config: { httpOptions: { timeout: LONGEST_TRY_MS, retryOptions: { attempts: TRIES } } },
  })
  return { text: answer.text, isCutOff: answer.candidates?.[0]?.finishReason === 'MAX_TOKENS' }
}

const writeInstruction = (place: string) =>
  `${getPrompt()}\n` +
  'Strict instructions: Do not hallucinate or rephrase technical terms. Use the exact style of the speaker. Your output ' +
  `MUST ONLY contain the processed version of the CURRENT transcribed text provided ${place}.` +
  (getEnableContext()
    ? ' The previous transcripts provided as context are for your reference ONLY to understand the flow of conversation ' +
      'and should NOT be included or concatenated in your output.'
    : '') +
  ' Never wrap the output in quotes, code fences, or additional markers.'

const CONTEXT_ENTRIES = 5

function describeContext(): string {
  // Text dictated in Local mode must stay on the device, even after a switch to own-key mode.
  const mayBeSent = (entry: HistoryEntry) => entry.kind !== 'file' && !isOnDeviceHistoryEntry(entry)
  const newest = getEnableContext() ? getTranscriptionHistory().filter(mayBeSent).slice(-CONTEXT_ENTRIES).reverse() : []
  if (!newest.length) return ''
  const lines = newest.map((entry) => `- ${entry.text ?? ''}`)
  return `Previous transcripts for context (most recent first):\n${lines.join('\n')}\n\n`
}

/** OpenAI-compatible servers return the content either as a single value or as a list of parts. */
export function extractAssistantText(message?: { content?: unknown } | null): string {
  const content = message?.content
  return Array.isArray(content) ? content.map(textOf).join('') : textOf(content)
}

function textOf(part: unknown): string {
  if (typeof part === 'string') return part
  const { text, output_text, value } = (part ?? {}) as Record<string, unknown>
  return [text, output_text, value].find((candidate) => typeof candidate === 'string') ?? ''
}
