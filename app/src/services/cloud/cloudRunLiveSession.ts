/**
 * Credentials for live speech. A run never holds a long-lived provider key: the managed cloud issues one per run,
 * together with the id under which the run's usage is settled.
 */
import { sonioxApiOrigins } from '../../shared/serviceAddresses'
import { ensureSupabaseSessionHydrated } from '../account/supabaseClient'
import { assertCloudProviderMode } from '../providers'
import { getActiveCloudRunUrl, getCloudRunUrls, getPreferredRegion } from '../settings/cloudSettings'
import {
  createCloudRunError,
  fieldsOf,
  isCloudRunConfigured,
  missingAddressError,
  missingAddressText,
  postToCloudRun,
  readCloudAnswer,
} from './cloudRunClient'

/** The union of all providers' responses; each provider sets only its own fields. */
interface CredentialAnswer {
  token?: string
  /**
   * Handed to the caller as received, text or number, without conversion.
   */
  expires_at?: string | number
  expires_in_seconds?: number
  max_session_duration_seconds?: number
  /**
   * Soniox and the relay providers cannot start without it; for the others it may be missing and
   * becomes null.
   */
  live_session_id?: string
  websocket_url?: string
  deepgram_api_origin?: string
  soniox_region?: string
  soniox_api_origin?: string
  /**
   * Gladia's result carries this next to `live_session_id`; the two are separate values.
   */
  id?: string
  gladia_region?: string
  language_hints?: string[]
  glossary_terms?: unknown
  code_switching?: boolean
  endpointing?: number
  maximum_duration_without_endpointing?: number
  speech_threshold?: number
  transcribe_region?: string
  vertex_location?: string
  model?: string
}

/**
 * Combined with `CredentialAnswer` when a response is read, because whether it succeeded is known
 * only after checking the status and the required fields.
 */
interface FailedAnswer {
  code?: string
  error?: string
  request_id?: string
  validation_errors?: unknown
  region?: string
}

/** By then a run has missed too much of the recording, which is transcribed from the saved audio instead. */
const CREDENTIALS_TIMEOUT_MS = 10_000

/**
 * `Needed` is inferred from `needs`, so the fields listed there are exactly the ones the caller
 * receives as non-optional.
 */
interface CredentialRequest<Needed extends keyof CredentialAnswer> {
  path: string
  cloudRunUrl: string
  /** The error message when no address is configured. */
  missingAddress: string
  body: object
  /** The response fields that are required. */
  needs: readonly Needed[]
  /** Used when the response gives no reason. "%s" is replaced by the status. */
  failure: readonly [text: string, code: string]
  /**
   * Without it, a failure is thrown but not logged here.
   */
  warning?: string
}

/**
 * Checks the address, posts the request, and returns the answer only if the status is a success
 * and the needed fields are filled. Anything else becomes a `CloudRunError`. Errors thrown by
 * `fetch`, such as a time-out before the response arrives, pass straight through and are not
 * logged here.
 */
async function requestCredentials<Needed extends keyof CredentialAnswer>({
  path,
  cloudRunUrl,
  missingAddress,
  body,
  needs,
  failure: [failureText, failureCode],
  warning,
}: CredentialRequest<Needed>) {
  const supabase = await ensureSupabaseSessionHydrated()
  // Must come before the post: an empty address joined to the path would form a relative URL.
  if (!isCloudRunConfigured(cloudRunUrl)) throw missingAddressError(missingAddress)
  // The limit holds per attempt, so a 401 followed by the retry can take longer than ten seconds
  // in total.
  const response = await postToCloudRun(supabase, cloudRunUrl + path, body, { timeoutMs: CREDENTIALS_TIMEOUT_MS })
  // If reading the body fails or times out, this is undefined. The answer then has no fields and
  // ends up in the failure branch, even with status 200.
  const read = await readCloudAnswer(response)
  const answer = fieldsOf(read) as CredentialAnswer & FailedAnswer
  // Tests for truthiness, so an empty token or address counts as missing.
  if (response.ok && needs.every((field) => answer[field])) {
    return answer as CredentialAnswer & Required<Pick<CredentialAnswer, Needed>>
  }

  const { status, statusText } = response
  const { code, error, request_id: requestId = null, validation_errors: validationErrors = null } = answer
  if (warning) {
    const region = answer.gladia_region || answer.region || null
    // An answer that lacks one needed field may still hold a token, so selected fields are logged
    // instead of the whole answer.
    const reason = { code: code ?? null, error: error ?? null, requestId, validationErrors, region }
    console.warn(warning, { cloudRunUrl, status, ...reason })
  }
  // The service's code wins over its error text, which wins over the fallback. A refusal with code
  // "no-minutes" therefore has that as both message and code. For a 502 without usable JSON,
  // "(%s)" becomes "(502 Bad Gateway)"; `trim` covers an empty status text.
  throw createCloudRunError(code || error || failureText.replace('%s', `${status} ${statusText}`.trim()), {
    status,
    code: code || failureCode,
    // Include the body only if it is not JSON: an incomplete JSON response may contain a token.
    details: error || (typeof read === 'string' ? read.slice(0, 500) : null),
    requestId,
  })
}

/**
 * Accepts "eu", "EU-west" and " European ", but not "eur" or "eu_west": after "eu" there must be
 * the end, a hyphen or "rope".
 */
const isEuropean = (region: string) => /^(eu$|eu-|europe)/i.test(region.trim())

/** Sessions end automatically after this time. Recordings are stopped a little earlier. */
const MAX_SESSION_SECONDS = 600

/**
 * These are requests to the service. Where its answer gives a non-zero value, that value replaces
 * the one asked for.
 */
interface TokenOptions {
  expiresInSeconds?: number
  maxSessionDurationSeconds?: number
}

export async function createSonioxStreamingToken({
  expiresInSeconds = 60,
  maxSessionDurationSeconds = MAX_SESSION_SECONDS,
}: TokenOptions = {}) {
  // Comes first, so a refused mode causes no request; in an async function the throw reaches the
  // caller as a rejection.
  assertCloudProviderMode('Soniox live transcription')
  const [cloudRunUrl, preferredRegion] = await Promise.all([getActiveCloudRunUrl(), getPreferredRegion()])
  // Not sent to the service. It picks the wording of the missing-address error and fills in the
  // region and origin if the answer omits them.
  const region = isEuropean(preferredRegion) ? 'eu' : 'global'
  const answer = await requestCredentials({
    path: '/soniox/token',
    cloudRunUrl,
    missingAddress: `${region === 'eu' ? 'European' : 'Global'} Cloud Run URL is not configured.`,
    body: { expiresInSeconds, maxSessionDurationSeconds },
    needs: ['token', 'websocket_url', 'live_session_id'],
    failure: ['SONIOX_TOKEN_FAILED', 'soniox-token-failed'],
    warning: '[SONIOX-LIVE renderer] token request failed',
  })
  // `||` also replaces 0 and empty text, so an `expires_in_seconds` of 0 yields the requested
  // lifetime.
  return {
    token: answer.token,
    websocketUrl: answer.websocket_url,
    liveSessionId: answer.live_session_id,
    expiresAt: answer.expires_at || null,
    expiresInSeconds: answer.expires_in_seconds || expiresInSeconds,
    maxSessionDurationSeconds: answer.max_session_duration_seconds || maxSessionDurationSeconds,
    sonioxRegion: answer.soniox_region || region,
    sonioxApiOrigin: answer.soniox_api_origin || sonioxApiOrigins[region],
  }
}

/**
 * Shared by the two providers whose only required field is the token. The path and failure codes
 * come from the provider's name: "Deepgram" gives `/deepgram/token`, `DEEPGRAM_TOKEN_FAILED` and
 * `deepgram-token-failed`, so changing the spelling changes the route.
 */
async function createStreamingToken(
  provider: 'AssemblyAI' | 'Deepgram',
  { expiresInSeconds, maxSessionDurationSeconds }: Required<TokenOptions>,
  warning?: string,
) {
  assertCloudProviderMode(`${provider} live transcription`)
  // Both awaits finish before the request starts. The region is read even when an address exists,
  // because the error text is prepared in advance.
  const answer = await requestCredentials({
    path: `/${provider.toLowerCase()}/token`,
    cloudRunUrl: await getActiveCloudRunUrl(),
    missingAddress: missingAddressText(await getPreferredRegion()),
    body: { expiresInSeconds, maxSessionDurationSeconds },
    needs: ['token'],
    failure: [`${provider.toUpperCase()}_TOKEN_FAILED`, `${provider.toLowerCase()}-token-failed`],
    warning,
  })
  // Callers must handle null for the socket address and the ledger id, since neither is checked
  // above.
  return {
    token: answer.token,
    websocketUrl: answer.websocket_url || null,
    liveSessionId: answer.live_session_id || null,
    expiresInSeconds: answer.expires_in_seconds || expiresInSeconds,
    maxSessionDurationSeconds: answer.max_session_duration_seconds || maxSessionDurationSeconds,
    deepgramApiOrigin: answer.deepgram_api_origin || null,
  }
}

/**
 * Asks for a token lifetime of 300 seconds, against 60 for Deepgram, and passes no warning.
 */
export const createAssemblyAiStreamingToken = ({
  expiresInSeconds = 300,
  maxSessionDurationSeconds = MAX_SESSION_SECONDS,
}: TokenOptions = {}) => createStreamingToken('AssemblyAI', { expiresInSeconds, maxSessionDurationSeconds })

export const createDeepgramStreamingToken = ({
  expiresInSeconds = 60,
  maxSessionDurationSeconds = MAX_SESSION_SECONDS,
}: TokenOptions = {}) =>
  createStreamingToken(
    'Deepgram',
    { expiresInSeconds, maxSessionDurationSeconds },
    '[DG-LIVE renderer] token request failed',
  )

/** Gladia sessions are configured in advance, so this takes the run's settings. Pauses are in seconds. */
export async function createGladiaLiveSession({
  maxSessionDurationSeconds = MAX_SESSION_SECONDS,
  sampleRate = 16_000,
  languageHints = [] as string[],
  glossaryTerms = [] as string[],
  endpointing = 0.3,
  maximumDurationWithoutEndpointing = 5,
  speechThreshold = 0.8,
} = {}) {
  assertCloudProviderMode('Gladia live transcription')
  // The socket address is the one required field; no token is requested or returned.
  const answer = await requestCredentials({
    path: '/gladia/live',
    cloudRunUrl: await getActiveCloudRunUrl(),
    missingAddress: missingAddressText(await getPreferredRegion()),
    body: {
      maxSessionDurationSeconds,
      sampleRate,
      languageHints,
      glossaryTerms,
      endpointing,
      maximumDurationWithoutEndpointing,
      speechThreshold,
    },
    needs: ['websocket_url'],
    failure: ['GLADIA_SESSION_FAILED', 'gladia-session-failed'],
    warning: '[GL-LIVE renderer] session init failed',
  })
  // The speech settings are those the service reports, not those sent: an omitted `endpointing`
  // gives null, not 0.3. `??` keeps a reported 0, which `||` would turn into null.
  return {
    id: answer.id || null,
    websocketUrl: answer.websocket_url,
    liveSessionId: answer.live_session_id || null,
    maxSessionDurationSeconds: answer.max_session_duration_seconds || maxSessionDurationSeconds,
    gladiaRegion: answer.gladia_region || null,
    languageHints: answer.language_hints || [],
    glossaryTerms: answer.glossary_terms || 0,
    codeSwitching: Boolean(answer.code_switching),
    endpointing: answer.endpointing ?? null,
    maximumDurationWithoutEndpointing: answer.maximum_duration_without_endpointing ?? null,
    speechThreshold: answer.speech_threshold ?? null,
  }
}

/** The audio goes through the managed cloud's relay, which runs in one fixed region per provider. */
async function createRelaySession(
  provider: 'aws' | 'gemini',
  cloudRunUrl: string,
  missingAddress: string,
  maxSessionDurationSeconds: number,
) {
  // All three fields are required, so a session without a ledger id is refused.
  const answer = await requestCredentials({
    path: `/${provider}/live`,
    cloudRunUrl,
    missingAddress,
    body: { maxSessionDurationSeconds },
    needs: ['token', 'websocket_url', 'live_session_id'],
    failure: [`${provider === 'aws' ? 'AWS' : 'Gemini'} live session failed (%s)`, `${provider}-live-session-failed`],
  })
  const session = {
    token: answer.token,
    websocketUrl: answer.websocket_url,
    liveSessionId: answer.live_session_id,
    maxSessionDurationSeconds: answer.max_session_duration_seconds || maxSessionDurationSeconds,
  }
  // The raw answer goes along because each caller reads provider-specific fields from it.
  return { answer, session }
}

export async function createAwsLiveSession({ maxSessionDurationSeconds = MAX_SESSION_SECONDS } = {}) {
  assertCloudProviderMode('Amazon Transcribe live transcription')
  // Takes the EU address whatever the preferred region is, so a user set to "global" still
  // connects there.
  const { eu } = getCloudRunUrls()
  const { answer, session } = await createRelaySession('aws', eu, missingAddressText('eu'), maxSessionDurationSeconds)
  return { ...session, transcribeRegion: answer.transcribe_region || null }
}

export async function createGeminiLiveSession({ maxSessionDurationSeconds = MAX_SESSION_SECONDS } = {}) {
  assertCloudProviderMode('Gemini Transcribe live transcription')
  // Raised locally before any request; the 400 does not come from the service.
  if (isEuropean(await getPreferredRegion())) {
    throw createCloudRunError(
      'Gemini Transcribe Live is currently available only through the global Vertex endpoint.',
      { status: 400, code: 'gemini-live-global-only' },
    )
  }
  const { us } = getCloudRunUrls()
  const missingAddress = 'Global Cloud Run URL is not configured.'
  const { answer, session } = await createRelaySession('gemini', us, missingAddress, maxSessionDurationSeconds)
  // The fallbacks apply when the answer leaves out the location or model.
  return {
    ...session,
    vertexLocation: answer.vertex_location || 'global',
    model: answer.model || 'gemini-3.5-transcribe-live-preview',
  }
}
