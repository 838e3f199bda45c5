/** The managed cloud's text operations: cleanup, rewriting, translation and answering questions. */
import { stripWrappingQuotes } from '../../utils/textSanitizers'
import { ensureSupabaseSessionHydrated } from '../account/supabaseClient'
import { assertCloudProviderMode } from '../providers'
import { getActiveCloudRunUrl, getCloudRunUrls, getPreferredRegion } from '../settings/cloudSettings'
import {
  type CloudRunError,
  cloudRunErrorOf,
  createCloudRunError,
  getCloudErrorDetails,
  isCloudRunConfigured,
  postToCloudRun,
  readCloudAnswer,
} from './cloudRunClient'
import { type CloudRunModelAnswer, logCloudModelTrace, logCloudUsage } from './cloudRunTrace'

/** How long a dictation waits for its cleanup. */
const LIVE_CLEANUP_TIMEOUT_MS = 2500

export interface CloudTextAnswer extends CloudRunModelAnswer {
  /** What to do with an Ask result. If absent, the caller decides. */
  action?: 'replace_selection' | 'show_answer'
  content?: string
  serverLatencyMs?: number
  transportLatencyMs?: number
  promptTokens?: number
  completionTokens?: number
}

/**
 * Input of `postTextRequest`, the shared request path of every operation in this module. Callers
 * resolve the address themselves because it depends on the operation, and they supply their own
 * way of building an error.
 */
interface TextRequest {
  cloudRunUrl: string
  missingAddress?: string
  body: { type: string } & Record<string, unknown>
  /**
   * Called only when the status is not ok, with the body as `readCloudAnswer` returned it. The
   * result is thrown, so it must be built here, not thrown inside.
   */
  toError: (response: Response, answer: unknown) => CloudRunError
  timeoutMs?: number
  signal?: AbortSignal
}

/**
 * Waits for the session, checks the address, posts to `/process-text` and turns a response that is
 * not ok into the caller's error. It does not check the provider mode, so each caller has to do
 * that first.
 */
async function postTextRequest({
  cloudRunUrl,
  missingAddress = 'Cloud Run URL not configured',
  body,
  toError,
  timeoutMs,
  signal,
}: TextRequest): Promise<CloudTextAnswer> {
  const supabase = await ensureSupabaseSessionHydrated()
  if (!isCloudRunConfigured(cloudRunUrl)) throw new Error(missingAddress)
  const response = await postToCloudRun(supabase, `${cloudRunUrl}/process-text`, body, { timeoutMs, signal })
  if (!response.ok) throw toError(response, await readCloudAnswer(response))
  const answer: CloudTextAnswer = await response.json()
  // An answer without a string `text` is passed on as it came instead of being treated as a
  // failure, so callers must allow for an undefined `text`. Batch transcription differs: there a
  // missing text is an error.
  return typeof answer.text === 'string' ? { ...answer, text: stripWrappingQuotes(answer.text) } : answer
}

/**
 * Binds the fallback message first and returns a function of the shape that `toError` needs.
 */
const failingWith = (fallback: string) => (response: Response, answer: unknown) =>
  cloudRunErrorOf(response, answer, fallback)

/**
 * Shared by saved prompts and Ask requests, which differ only in their body. It adds the mode
 * check, the region for the error message and the debug and usage logs around `postTextRequest`.
 */
async function postAiActionRequest(body: TextRequest['body']): Promise<CloudTextAnswer> {
  assertCloudProviderMode('Managed cloud text processing')
  const cloudRunUrl = await getActiveCloudRunUrl()
  // Used only in the message for a missing address; the routing itself follows `cloudRunUrl`.
  const region = (await getPreferredRegion()).toUpperCase()
  console.log(`🚀 [CloudRun] Routing AI Action (${body.type}) to: ${cloudRunUrl}/process-text`)
  const answer = await postTextRequest({
    cloudRunUrl,
    missingAddress: `Cloud Run URL not configured for region ${region}`,
    body,
    toError: failingWith('Prompt processing failed'),
  })
  const { debug } = answer
  if (debug) {
    logCloudModelTrace(answer)
    // Just the length is logged, not the prompt itself. An applied prompt of "Be kind." gives
    // promptPresent=true and promptLen=8; a missing one gives false and 0.
    const promptLength = debug.appliedPrompt?.length ?? 0
    console.log(
      `⚙️ [CloudRun DEBUG] Server Logic: style=${debug.styleKey}, agent=${debug.isAgent}, ` +
        `promptPresent=${promptLength > 0}, promptLen=${promptLength}`,
    )
  }
  logCloudUsage(answer.usage)
  return answer
}

/** Applies a saved prompt to a text. */
export const processPromptWithSupabase = (promptText: string, clipboardText: string) =>
  postAiActionRequest({ type: 'ai_action', prompt: promptText, text: clipboardText })

/**
 * Absent `contextItems` and `conversation` are sent as empty arrays, while `memories` is left out
 * of the body when there are none.
 */
export interface AskRequest {
  prompt: string
  /**
   * Null, absent and empty selections are sent alike, as an empty string.
   */
  currentSelection?: string | null
  /** Earlier selections of the conversation. */
  contextItems?: { id: string; type: string; text: string }[]
  conversation?: { role: 'user' | 'assistant'; content: string }[]
  /** The facts in the user's Ask memory. */
  memories?: string[]
}

/** Answers a question about selected text, or rewrites the text. */
export const processContextAskWithSupabase = ({
  prompt,
  currentSelection,
  contextItems = [],
  conversation = [],
  memories = [],
}: AskRequest) =>
  postAiActionRequest({
    type: 'context_ask',
    prompt,
    currentSelection: currentSelection || '',
    contextItems,
    conversation,
    ...(memories.length > 0 && { memories }),
  })

/**
 * `type` and `body` shape the request; the remaining options go to `postTextRequest` unchanged.
 */
interface EnhanceOptions {
  type?: string
  /** Additional request fields. */
  body?: Record<string, unknown>
  timeoutMs?: number
  signal?: AbortSignal
}

/** Rewrites a dictation using a prompt. */
export async function enhanceTextWithSupabase(
  text: string,
  prompt: string,
  enableContext: boolean,
  context: unknown,
  { type = 'enhance', body = {}, ...options }: EnhanceOptions = {},
): Promise<CloudTextAnswer> {
  assertCloudProviderMode('Managed cloud text processing')
  // The region follows from `type` and `body.provider` together: "live_cleanup" with " AWS " is
  // normalised to "aws" and goes to the European address, while "enhance" with the same provider
  // goes to the active one. The additional fields are spread last, so one named `text` or `prompt`
  // would replace the argument of that name.
  return postTextRequest({
    cloudRunUrl: isEuropeanCleanup(type, body) ? getCloudRunUrls().eu : await getActiveCloudRunUrl(),
    body: { type, text, prompt, enableContext, context, ...body },
    // Splits the message from the other details because `createCloudRunError` takes them
    // separately. Unlike `failingWith`, this passes no fallback message of its own.
    toError({ status }, answer) {
      const { message, ...details } = getCloudErrorDetails(answer, status)
      return createCloudRunError(message, details)
    },
    ...options,
  })
}

/** Transcripts from Amazon's relay are cleaned up in the relay's region. */
const isEuropeanCleanup = (type: string, { provider }: Record<string, unknown>) =>
  type === 'live_cleanup' &&
  ['aws', 'aws-gemini'].includes(
    String(provider ?? '')
      .trim()
      .toLowerCase(),
  )

export interface CleanupOptions {
  styleMode?: string
  /**
   * Trimmed before sending, so a prompt of blanks counts as no prompt.
   */
  prompt?: string | null
  promptName?: string | null
  timeoutMs?: number
  signal?: AbortSignal
  /** The number of turns reported by the recogniser. */
  inputTurns?: number | null
  languageHints?: string[]
  glossaryTerms?: string[]
  provider?: string
  /** The structure detected in the text. */
  structureHint?: { list: boolean; email: boolean }
}

/** Cleans up a dictation that was transcribed live. `latencyMs` is the time that the caller waited. */
export async function cleanupTranscriptWithSupabase(
  text: string,
  {
    styleMode,
    prompt,
    promptName,
    timeoutMs = LIVE_CLEANUP_TIMEOUT_MS,
    signal,
    inputTurns,
    languageHints = [],
    glossaryTerms = [],
    provider,
    structureHint,
  }: CleanupOptions = {},
): Promise<CloudTextAnswer & { latencyMs: number }> {
  // Taken before anything is awaited, so the latency includes restoring the session and finding
  // the address as well as the request. A failed request rejects and reports no latency.
  const start = performance.now()
  // Trimmed once, so that the reported length describes the prompt that is sent: "  Be brief. "
  // goes out as "Be brief." with length 9.
  const clientPrompt = prompt?.trim() ?? ''
  // Optional fields are spread in only when they carry something, since spreading `false` or
  // `undefined` adds no key. A `structureHint` with both flags false is dropped; with one flag
  // true the whole object is sent. `inputTurns` uses `??`, so 0 is kept and null becomes
  // undefined.
  const body = {
    styleMode: styleMode || 'default',
    promptName: promptName || '',
    clientPromptPresent: clientPrompt !== '',
    clientPromptLength: clientPrompt.length,
    inputTurns: inputTurns ?? undefined,
    ...(languageHints.length > 0 && { languageHints }),
    ...(glossaryTerms.length > 0 && { glossaryTerms }),
    ...(provider && { provider }),
    ...((structureHint?.list || structureHint?.email) && { structureHint }),
  }
  // The `provider` inside `body` also decides the region in `enhanceTextWithSupabase`, so it must
  // stay under that name.
  const options = { type: 'live_cleanup', body, timeoutMs, signal }
  const answer = await enhanceTextWithSupabase(text, clientPrompt, false, '', options)
  // Placed after the spread, so the measured value wins over a field of the same name in the
  // answer. A wait of 812.6 ms is reported as 813.
  return { ...answer, latencyMs: Math.round(performance.now() - start) }
}

/**
 * Common path of both translations. It passes neither a time limit nor a signal, so
 * `postToCloudRun` receives both as undefined.
 */
async function translate(operation: string, body: TextRequest['body'], fallback: string): Promise<CloudTextAnswer> {
  assertCloudProviderMode(operation)
  return postTextRequest({ cloudRunUrl: await getActiveCloudRunUrl(), body, toError: failingWith(fallback) })
}

export function processTranslateWithSupabase(text: string, targetLanguage: string) {
  const prompt =
    `Translate the following text into ${targetLanguage}. Translate chunk by chunk, not as a free-form paragraph. ` +
    'Preserve the source segmentation and line breaks. Keep greetings, body paragraphs, and sign-offs separate when ' +
    'they are separate in the source. Do not merge adjacent chunks unless the target language absolutely requires it. ' +
    'Return ONLY the translation.'
  // The target language is sent twice, as a field and within the prompt's wording. The live
  // variant sends no prompt, but a style and a provider.
  const body = { type: 'translate', text, targetLanguage, prompt }
  return translate('Managed cloud translation', body, 'Translation failed')
}

/** Translates a dictation that was transcribed live. */
export function processLiveTranslateWithSupabase(
  text: string,
  targetLanguage: string,
  { styleMode = '', provider = '' } = {},
) {
  // `provider` is sent even when empty, and here it has no effect on the region: live translation
  // uses the active address.
  const body = { type: 'live_translate', text, targetLanguage, styleMode: styleMode || 'default', provider }
  return translate('Managed live translation', body, 'Live translation failed')
}
