/** The requests made to OpenAI with the user's own key. */
import type { OpenAI } from 'openai'
import { WHISPER_LANGUAGES } from '../../shared/languages'
import { uploadLimitMs } from '../recordingLimits'
import { getPreferredGptModel, getPreferredWhisperModel } from '../settings/advancedSettings'
import { recordCompletionUsage } from '../usage/usageStats'
import { isGptTranscribeModel, isWhisperModel, resolveTranscriptionModel } from './modelFormatUtils'
import { DEFAULT_WHISPER_MODEL } from './whisperConstants'

const GPT_TRANSCRIBE_CLEANUP_PROMPT = `ROLE: You are a multilingual text cleanup engine.

- Preserve the speaker's meaning, facts, names, numbers, dates, and technical terms.
- Remove filler words, stutters, false starts, and immediate repetitions.
- If the speaker corrects themselves, keep only the final corrected version.
- Add natural punctuation.
- Format clear emails/messages with greeting, body paragraphs, and sign-off on separate lines.
- If the speaker lists steps, tasks, or items, format them as a list.
- Use numbered lists when order matters, otherwise use hyphen bullets.
- Do not translate.
- Do not add content that was not spoken.
- Return only the final text.`

export interface OwnKeyTranscript {
  text: string
  /** As the vendor reports it. */
  usage: object | null
  modelUsed: string
}

/** A non-OpenAI model is replaced by the default one, and then gets neither a language nor a prompt. */
export async function createTranscription(
  client: OpenAI,
  file: File,
  languageCode?: string,
  modelOverride?: string,
): Promise<OwnKeyTranscript> {
  const resolved = resolveTranscriptionModel(modelOverride || getPreferredWhisperModel())
  const followsPrompt = isGptTranscribeModel(resolved)
  const takesLanguage = isWhisperModel(resolved)
  const model = followsPrompt || takesLanguage ? resolved : DEFAULT_WHISPER_MODEL
  const language = takesLanguage && languageCode !== 'auto' ? languageCode : ''
  if (followsPrompt) console.log('Applied built-in GPT formatting prompt')

  const request = {
    model,
    file,
    ...(language && { language }),
    ...(followsPrompt && { prompt: GPT_TRANSCRIBE_CLEANUP_PROMPT }),
  }
  // The signal limits all tries together.
  const signal = AbortSignal.timeout(uploadLimitMs(file))
  const answer = await client.audio.transcriptions.create(request, { signal })
  return { text: answer.text ?? '', usage: answer.usage ?? null, modelUsed: model }
}

/** Returns the original text if the model returns none, or only the beginning of a translation. */
export async function translateText(client: OpenAI, text: string, targetLanguageCode: string): Promise<string> {
  const language =
    targetLanguageCode === 'original'
      ? 'the original language'
      : (WHISPER_LANGUAGES.find(({ code }) => code === targetLanguageCode)?.name ?? targetLanguageCode)
  const instruction =
    `Translate the user's text into ${language}. Preserve the original formatting, including paragraph breaks, line breaks, ` +
    'lists, and the overall structure of the text. Return only the translated text.'
  const model = getPreferredGptModel()
  const answer = await client.chat.completions.create({
    model,
    messages: [
      { role: 'system', content: instruction },
      { role: 'user', content: text },
    ],
  })
  recordCompletionUsage({ apiKey: client.apiKey, model, ...extractTokenUsage(answer.usage) })
  const [choice] = answer.choices
  if (choice?.finish_reason !== 'length') return choice?.message.content?.trim() || text
  console.warn('The translation was cut off at the token limit. Falling back to original text.')
  return text
}

/** Every vendor names the same numbers differently. */
export function extractTokenUsage(usage: object | null | undefined) {
  const first = (...names: string[]) => {
    const fields = (usage ?? {}) as Record<string, number | undefined>
    return names.map((name) => fields[name] ?? undefined).find((value) => value !== undefined) ?? 0
  }
  return {
    promptTokens: first('prompt_tokens', 'input_tokens', 'input_token_count'),
    completionTokens: first('completion_tokens', 'output_tokens', 'output_token_count'),
    costUsd: first('total_cost', 'cost'),
  }
}
