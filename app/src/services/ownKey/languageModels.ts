/** Requests to the vendors' language models with the user's own key, as their current models want them. */
import type { GenerateContentParameters, GenerateContentResponse } from '@google/genai'
import type { OpenAI } from 'openai'
import { createError } from '../../shared/errors'
import { chooseOwnKeyModel } from '../../shared/ownKeyModels'
import { getPreferredGptModel } from '../settings/advancedSettings'
import { recordCompletionUsage } from '../usage/usageStats'
import { createGeminiClient } from './ownKeyClients'

type OpenAiRequest = Omit<OpenAI.ChatCompletionCreateParamsNonStreaming, 'model'>

/** A cut-off answer must never replace a full text. */
export interface ModelAnswer {
  text: string
  isCutOff: boolean
}

export async function askOpenAiModel(client: OpenAI, request: OpenAiRequest): Promise<ModelAnswer> {
  const model = getPreferredGptModel()
  const { choices, usage } = await client.chat.completions.create({
    // Reasoning would count towards the token limit and delay the answer.
    reasoning_effort: 'none',
    ...request,
    model,
  })
  recordCompletionUsage({
    apiKey: client.apiKey,
    model,
    promptTokens: usage?.prompt_tokens,
    completionTokens: usage?.completion_tokens,
  })
  return { text: extractAssistantText(choices[0]?.message), isCutOff: choices[0]?.finish_reason === 'length' }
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

export const GEMINI_MODEL = chooseOwnKeyModel('gemini', 'write')

/** Rejects with Gemini's reason as the code unless the answer is whole. */
export async function askGeminiModel(
  apiKey: string,
  { config, ...request }: Omit<GenerateContentParameters, 'model'>,
): Promise<{ text: string } & Pick<GenerateContentResponse, 'usageMetadata'>> {
  const client = await createGeminiClient(apiKey)
  const { ThinkingLevel } = await import('@google/genai')
  const {
    text = '',
    candidates,
    promptFeedback,
    usageMetadata,
  } = await client.models.generateContent({
    ...request,
    model: GEMINI_MODEL,
    config: { ...config, thinkingConfig: { thinkingLevel: ThinkingLevel.MINIMAL } },
  })
  const reason = promptFeedback?.blockReason ?? candidates?.[0]?.finishReason
  // An error sent as a success has no reason at all.
  if (reason !== 'STOP') throw createError(reason ?? 'other', 'Gemini answered without a whole text')
  return { text, usageMetadata }
}
