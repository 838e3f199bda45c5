/** The requests made to OpenAI with the user's own key. */
import type { OpenAI } from 'openai'
import { createError } from '../../shared/errors'
import type { FailureKind } from '../../shared/failures'
import { WHISPER_LANGUAGES } from '../../shared/languages'
import { chooseOwnKeyModel } from '../../shared/ownKeyModels'
import { untilAborted } from '../../utils/untilAborted'
import { askOpenAiModel } from '../ownKey/languageModels'
import { uploadLimitMs } from '../recordingLimits'
import { getPreferredWhisperModel } from '../settings/advancedSettings'

/** For dictations. A file keeps its speaker's exact words. */
export const GPT_TRANSCRIBE_CLEANUP_PROMPT = `ROLE: You are a multilingual text cleanup engine.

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

interface TranscriptionHints {
  prompt?: string
  /** The languages that may be spoken. */
  languages?: string[]
}

/** The client's types lack the field. It is empty if OpenAI is not sure. */
type Transcription = OpenAI.Audio.Transcription & { languages?: { code: string }[] }

/** The text is in the spoken language: the model cannot translate. */
export async function createTranscription(
  client: OpenAI,
  file: File,
  hints: TranscriptionHints,
): Promise<OwnKeyTranscript & Pick<Transcription, 'languages'>> {
  const model = chooseOwnKeyModel('openai', 'transcribe', getPreferredWhisperModel())
  // The client ignores its signal while it pauses before another try, for as long as the service asks.
  const signal = AbortSignal.timeout(uploadLimitMs(file))
  const request = client.audio.transcriptions.create({ model, file, ...hints }, { signal })
  const { text, usage, languages }: Transcription = await untilAborted(request, signal)
  // Silence has an empty text. A proxy's page or an error sent as a success has none.
  if (typeof text !== 'string')
    throw createError('unreachable' satisfies FailureKind, 'OpenAI answered without a transcript')
  return { text, usage: usage ?? null, modelUsed: model, languages }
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
  const answer = await askOpenAiModel(client, {
    messages: [
      { role: 'system', content: instruction },
      { role: 'user', content: text },
    ],
  })
  if (!answer.isCutOff) return answer.text.trim() || text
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
