/** Batch transcription of recordings and file parts in the managed cloud. */
import { ensureSupabaseSessionHydrated } from '../account/supabaseClient'
import { assertCloudProviderMode } from '../providers'
import { uploadLimitMs } from '../recordingLimits'
import { getActiveCloudRunUrl, getPreferredRegion } from '../settings/cloudSettings'
import {
  type CloudRunError,
  cloudRunErrorOf,
  createCloudRunError,
  fieldsOf,
  isCloudRunConfigured,
  missingAddressText,
  postToCloudRun,
  readCloudAnswer,
} from './cloudRunClient'
import {
  type CloudRunDebug,
  type CloudRunModelAnswer,
  logCloudModelTrace,
  logCloudPromptTrace,
  logCloudUsage,
} from './cloudRunTrace'

/**
 * Everything is optional: `transcribeWithSupabase` fills in defaults or leaves the field out of
 * the form.
 */
export interface ClipMetadata {
  /** Seconds. */
  duration?: number
  styleMode?: string
  language?: string
  agentMode?: boolean
  rawPrompt?: boolean
  clientPromptPresent?: boolean
  clientPromptLength?: number
  /** What the upload is for, such as "live_batch_fallback". */
  usageContext?: string
  clientRequestId?: string | number
  /** Applied to the transcript by the service. */
  prompt?: string
}

/** Uploads one recording and returns the service's text unchanged. */
export async function transcribeWithSupabase(
  audioBlob: Blob,
  metadata: ClipMetadata = {},
): Promise<CloudRunModelAnswer> {
  assertCloudProviderMode('Managed cloud transcription')
  // The two lookups do not depend on each other, so they run in parallel.
  const [cloudRunUrl, preferredRegion] = await Promise.all([getActiveCloudRunUrl(), getPreferredRegion()])
  const region = preferredRegion.toUpperCase()
  console.log('🌐 [CloudRun] Active Region:', region)
  if (!isCloudRunConfigured(cloudRunUrl)) {
    console.error('❌ [CloudRun] Configuration missing for', region)
    // Status 400 is set locally, before any request is made, so callers can handle this like a
    // rejected request.
    throw createCloudRunError(missingAddressText(region), { status: 400 })
  }
  // Fields with a default are sent every time, while those left undefined are dropped by `upload`.
  // `|| 0` also catches NaN: a `clientPromptLength` of NaN is sent as "0".
  const fields = {
    duration: metadata.duration || 0,
    styleMode: metadata.styleMode || 'default',
    language: metadata.language || 'auto',
    agentMode: Boolean(metadata.agentMode),
    rawPrompt: Boolean(metadata.rawPrompt),
    clientPromptPresent: Boolean(metadata.clientPromptPresent),
    clientPromptLength: Number(metadata.clientPromptLength) || 0,
    usageContext: metadata.usageContext || undefined,
    clientRequestId: metadata.clientRequestId,
    prompt: metadata.prompt || undefined,
  }
  console.log(`🚀 [CloudRun] Routing request to: ${cloudRunUrl}/transcribe`)
  logClipRequest(fields)
  const answer = await upload(`${cloudRunUrl}/transcribe`, { audio: audioBlob, ...fields })
  // Tracing needs the service's debug data, whereas usage is logged whenever the answer includes
  // it.
  if (answer.debug) logClipAnswer(answer, answer.debug)
  logCloudUsage(answer.usage)
  return answer
}

/**
 * Context for one part. Parts are uploaded independently, so the caller has to carry
 * `previousText` and `fileJobId` from one call to the next.
 */
export interface FilePartOptions {
  /** The end of the transcript so far, so that the text continues across the cut. */
  previousText?: string
  sourceLanguage?: string
  durationSeconds?: number
  clientRequestId?: string | number
  /** The same for all parts of a file. */
  fileJobId?: string | number
  /** Keeps every word, fillers included. */
  verbatim?: boolean
  signal?: AbortSignal
}

/** Uploads one part of a long audio or video file. */
export async function transcribeFileChunkWithCloud(
  wavBlob: Blob,
  { previousText, sourceLanguage, durationSeconds, clientRequestId, fileJobId, verbatim, signal }: FilePartOptions = {},
): Promise<CloudRunModelAnswer> {
  assertCloudProviderMode('Managed cloud file transcription')
  const cloudRunUrl = await getActiveCloudRunUrl()
  if (!isCloudRunConfigured(cloudRunUrl)) throw createCloudRunError('Cloud Run URL not configured.', { status: 400 })
  // Wrapping the part in a File gives it the name "chunk.wav" and keeps the blob's own type. A
  // false `verbatim` becomes undefined and is not sent, but the ids are passed as they are, so an
  // id of 0 still arrives.
  const fields = {
    audio: new File([wavBlob], 'chunk.wav', { type: wavBlob.type }),
    duration: durationSeconds || 0,
    sourceLanguage: sourceLanguage || 'auto',
    previousText: previousText || undefined,
    clientRequestId,
    fileJobId,
    verbatim: verbatim || undefined,
  }
  return upload(`${cloudRunUrl}/transcribe/file`, fields, signal)
}

/**
 * Sends the fields as a multipart form and checks the answer for both kinds of upload. It resolves
 * only with an answer whose `text` is a string, possibly empty; everything else rejects.
 */
async function upload(
  url: string,
  fields: { audio: Blob } & Record<string, Blob | string | number | boolean | undefined>,
  signal?: AbortSignal,
): Promise<CloudRunModelAnswer> {
  const supabase = await ensureSupabaseSessionHydrated()
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) {
    // Skipping undefined matters because `String(undefined)` would arrive as the word "undefined".
    // Other values are sent as text, so `false` becomes "false" and 0 becomes "0".
    if (value !== undefined) form.append(name, value instanceof Blob ? value : String(value))
  }
  // The limit grows with the audio: the tests expect 123 s for 60,000 bytes and 480 s for
  // 7,200,000.
  const response = await postToCloudRun(supabase, url, form, { signal, timeoutMs: uploadLimitMs(fields.audio) })
  // A response body can be read only once, so the error path reads it itself and the success path
  // reads it afterwards.
  if (!response.ok) throw await buildCloudRunError(response)
  const answer = await readCloudAnswer(response)
  // Silence has an empty text. Without any, this is a failure that was sent as a success.
  if (typeof fieldsOf(answer).text !== 'string') throw cloudRunErrorOf(response, answer, 'Transcription failed')
  return answer as CloudRunModelAnswer
}

/**
 * Adds the retry delay to the usual error. It reads the body, so the caller must not have done so.
 */
async function buildCloudRunError(response: Response): Promise<CloudRunError> {
  const answer = await readCloudAnswer(response)
  const { retryAfter } = fieldsOf(answer)
  // The header comes first. "30" gives 30, but "0" and a date, which parses to NaN, are both falsy
  // and fall back to the body, where only a number counts.
  const seconds =
    Number.parseInt(response.headers.get('Retry-After') ?? '', 10) || (typeof retryAfter === 'number' ? retryAfter : 0)
  // Leaves either whole seconds above zero or undefined: 2.9 becomes 2, while 0.5 and negative
  // values become undefined.
  return Object.assign(cloudRunErrorOf(response, answer, 'Transcription failed'), {
    retryAfter: Math.max(Math.floor(seconds), 0) || undefined,
  })
}

/**
 * The metadata after defaults were applied: the three omitted fields may still be undefined, the
 * others are guaranteed.
 */
type ClipFields = Required<Omit<ClipMetadata, 'usageContext' | 'clientRequestId' | 'prompt'>> & ClipMetadata

function logClipRequest(fields: ClipFields): void {
  const { styleMode, agentMode, rawPrompt, language, clientPromptPresent, clientPromptLength } = fields
  // `??` keeps a request id of 0, which `||` would replace with "n/a".
  const reqId = String(fields.clientRequestId ?? 'n/a')
  // Reduces the prompt to a flag, so its wording stays out of the console.
  const hasPrompt = Boolean(fields.prompt)
  console.log(
    `📦 [CloudRun] Metadata: style=${styleMode}, agent=${agentMode}, rawPrompt=${rawPrompt}, lang=${language}, ` +
      `usageContext=${fields.usageContext ?? 'user'}, hasPrompt=${hasPrompt}, clientPromptLen=${clientPromptLength}, ` +
      `reqId=${reqId}`,
  )
  logCloudPromptTrace({
    phase: 'REQUEST',
    reqId,
    styleMode,
    agentMode,
    language,
    hasPrompt,
    clientPromptPresent,
    clientPromptLen: clientPromptLength,
  })
}

/** Logs whether the prompt arrived as it was sent. */
function logClipAnswer(answer: CloudRunModelAnswer, debug: CloudRunDebug): void {
  const reqId = debug.clientRequestId || debug.requestId || 'n/a'
  const clientPromptPresent = Boolean(debug.clientPromptPresent)
  const clientPromptLen = debug.clientPromptLength ?? 0
  const serverPromptPresent = Boolean(debug.promptPresent)
  const serverPromptLen = debug.promptLength ?? 0
  // Both sides come from the service's debug data, not from the local request. A client length of
  // 0 against a server length of 3 is a mismatch even if both presence flags agree.
  const mismatch = clientPromptPresent !== serverPromptPresent || clientPromptLen !== serverPromptLen
  logCloudModelTrace(answer, ` reqId=${reqId}`)
  console.log(
    `🧠 [CloudRun DEBUG] Prompt: clientPresent=${clientPromptPresent} clientLen=${clientPromptLen} -> ` +
      `serverPresent=${serverPromptPresent} serverLen=${serverPromptLen} reqId=${reqId}`,
  )
  // `hasPrompt` is not set for a response, so `logCloudPromptTrace` skips that line.
  logCloudPromptTrace({
    phase: 'RESPONSE',
    reqId,
    styleMode: debug.styleKey,
    agentMode: debug.isAgent,
    language: debug.explicitLanguage || debug.targetLanguage || 'auto',
    clientPromptPresent,
    clientPromptLen,
    serverPromptPresent,
    serverPromptLen,
    mismatch,
  })
  // Repeats the warning outside the collapsed group, where it is visible without expanding the
  // trace.
  if (mismatch) console.warn(`⚠️ [CloudRun DEBUG] Prompt payload mismatch detected for reqId=${reqId}`)
  const instructionLength = debug.systemInstruction?.length ?? 0
  console.log(
    `⚙️ [CloudRun DEBUG] Server Logic: style=${debug.styleKey}, agent=${debug.isAgent}, ` +
      `instructionPresent=${instructionLength > 0}, instructionLen=${instructionLength}`,
  )
}
