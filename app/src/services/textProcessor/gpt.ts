/** Rewrites a finished dictation with the user's prompt, using their own API key. */
import { type HistoryEntry, isOnDeviceHistoryEntry } from '../../shared/historyEntry'
import { stripWrappingQuotes } from '../../utils/textSanitizers'
import { enhanceTextWithSupabase } from '../cloud/supabaseCloud'
import { askGeminiModel, askOpenAiModel, type ModelAnswer } from '../ownKey/languageModels'
import { GEMINI_HURRY, getCachedOpenAIClient, hurry } from '../ownKey/ownKeyClients'
import { getProviderMode, type ProviderMode } from '../providers'
import { getByokProvider, getPreferredGptModel } from '../settings/advancedSettings'
import { getActiveApiKey, getGeminiApiKey } from '../settings/apiSettings'
import { getActivePrompt, getEnableContext, getEnableGpt, getGptPrompt } from '../settings/gptSettings'
import { getTranscriptionHistory } from '../settings/historySettings'

interface Model {
  /** Used in log messages. */
  name: string
  service: string
  /** Resolves to undefined when no API key is set. */
  ask: (text: string) => Promise<Partial<ModelAnswer> | undefined>
}

/**
 * Returns the text unchanged if the request fails or the answer is empty or truncated. A dictation names the mode it was
 * made in, because the current one may send the text to another service.
 */
export async function enhanceWithContext(text: string, mode = getProviderMode()): Promise<string> {
  if (!getEnableGpt()) return text
  const { name, service, ask } = chooseModel(mode)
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
      isContextOn: mode !== 'cloud' && getEnableContext(),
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
function chooseModel(mode: ProviderMode): Model {
  if (mode === 'cloud') return { name: 'Cloud GPT enhancement', service: 'cloud API', ask: askManagedCloud }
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
  const request =
    'Process the following transcribed text according to the system instructions and return only the processed text ' +
    `without any surrounding quotes, code fences, or commentary:\n\n${text}`
  return askOpenAiModel(hurry(await getCachedOpenAIClient(apiKey)), {
    messages: [
      { role: 'system', content: writeInstruction('in the user prompt') },
      { role: 'user', content: describeContext() + request },
    ],
    max_completion_tokens: 2000,
  })
}

async function askGemini(text: string): Promise<Partial<ModelAnswer> | undefined> {
  const apiKey = getGeminiApiKey()
  if (!apiKey) {
    console.warn('No Gemini API key available for enhancement.')
    return undefined
  }
  const request =
    'Process the following transcribed text and return only the processed text without any surrounding quotes, code ' +
    `fences, or commentary:\n\n${text}`
  return askGeminiModel(apiKey, {
    contents: [{ role: 'user', parts: [{ text: writeInstruction('below') }, { text: describeContext() + request }] }],
    config: GEMINI_HURRY,
  })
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
