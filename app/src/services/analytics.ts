/**
 * Records product events and own-key usage at the backend. Fire and forget: nothing here throws, and failed events are
 * dropped. Properties hold counts, sources and reasons, never what the user said, typed or selected.
 */

import { ensureSupabaseSessionHydrated } from './account/supabaseClient'
import { getProfile } from './account/supabaseUser'
import { getProviderMode, PROVIDER_MODES } from './providers'
import { getLanguageHints } from './settings/languageSettings'

type Properties = Record<string, unknown>

/**
 * Values that replace what would otherwise be collected. They are chosen with `??`, so an empty
 * string counts as given.
 */
interface EventOptions {
  eventCategory?: string
  occurredAt?: string
  sessionId?: string
  requestId?: string
  appVersion?: string
  platform?: string
  os?: string
  locale?: string
  serviceMode?: string
  regionPreference?: string
}

export interface ByokUsage {
  provider?: string
  model?: string
  durationSeconds?: number
  wordCount?: number
  tokenCount?: number
  costUsd?: number
  usageKind?: string
  status?: string
  errorCode?: string | null
  latencyMs?: number | null
}

/**
 * Skipped before anything was recorded, accepted with the backend's id, or failed.
 */
type LogAnswer = { skipped: true; reason: string } | { id: unknown; error: null } | { error: unknown }

const ANALYTICS_SESSION_KEY = 'vudedir_analytics_session_id'
/** The shell that the application is built on. */
const PLATFORM = 'electron'
const MAX_STRING_LENGTH = 512
const MAX_LIST_LENGTH = 20
const MAX_PROPERTIES_BYTES = 8192
const MAX_LANGUAGE_HINTS = 5

/** A safety net: callers must leave out content and credentials themselves. */
const BLOCKED_PROPERTY_KEYS = new Set([
  ...['transcript', 'transcript_text', 'raw_transcript', 'final_text', 'text', 'prompt', 'prompt_text'],
  ...['clipboard', 'clipboard_text', 'source_text', 'result_text', 'audio', 'audio_blob', 'raw_audio'],
  ...['api_key', 'apikey', 'openai_key', 'gemini_key', 'authorization', 'access_token', 'refresh_token', 'email'],
])

/**
 * Used when the profile names neither a service mode nor a provider choice.
 */
const PROVIDER_TO_SERVICE_MODE: Record<string, string | undefined> = {
  [PROVIDER_MODES.CLOUD]: 'cloud-managed',
  [PROVIDER_MODES.BYOK]: 'bring-your-key',
  [PROVIDER_MODES.LOCAL]: 'local-offline',
}

export async function logAnalyticsEvent(
  eventName: string,
  properties: Properties = {},
  options: EventOptions = {},
): Promise<LogAnswer> {
  try {
    // Checked first, so that Local mode makes no request at all, not even for the session or the
    // profile.
    if (getProviderMode() === PROVIDER_MODES.LOCAL) return { skipped: true, reason: 'local-mode' }
    if (!eventName || typeof eventName !== 'string') return { skipped: true, reason: 'missing-event-name' }
    // The details are passed as a function, which `call` runs only once it has a session, so a
    // signed-out user causes no profile read. Without `await` here, a rejection would get past the
    // `catch` below.
    return await call('log_analytics_event', 'Analytics event rejected', eventName, async () => {
      // Each source turns its own failure into null, since a single rejection would make
      // `Promise.all` lose the whole event. Where `desktopAPI` is missing, the value is undefined.
      const [profile, os, appVersion] = await Promise.all([
        readProfile(),
        window.desktopAPI?.getPlatform?.().catch(() => null),
        window.desktopAPI?.getAppVersion?.().catch(() => null),
      ])
      // The caller's option comes first, then what was collected, then null. `||` also passes over
      // empty strings, so a profile with an empty service mode falls back to its provider choice
      // and then to the provider mode.
      return {
        p_event_name: eventName,
        p_event_category: options.eventCategory ?? null,
        p_occurred_at: options.occurredAt ?? new Date().toISOString(),
        p_session_id: options.sessionId ?? getAnalyticsSessionId(),
        p_request_id: options.requestId ?? properties.request_id ?? null,
        p_app_version: options.appVersion ?? appVersion ?? null,
        p_platform: options.platform ?? PLATFORM,
        p_os: options.os ?? os ?? null,
        p_locale: options.locale ?? (navigator.language || null),
        p_service_mode:
          options.serviceMode ??
          (profile?.service_mode || profile?.provider_choice || PROVIDER_TO_SERVICE_MODE[getProviderMode()] || null),
        p_region_preference: options.regionPreference ?? (profile?.region_preference || null),
        p_properties: sanitizeProperties({ ...properties, expected_languages: expectedLanguages() }),
      }
    })
  } catch (error) {
    console.warn('Analytics event logging failed', eventName, error)
    return { error }
  }
}

export async function logByokUsage(usage: ByokUsage = {}): Promise<LogAnswer> {
  try {
    // The numbers are made finite first because JSON has no NaN or Infinity and would turn both
    // into null, even where 0 is the default.
    return await call('log_byok_usage', 'BYOK usage logging rejected', '', async () => ({
      p_provider: usage.provider ?? 'byok',
      p_model: usage.model ?? 'unknown',
      p_duration_seconds: finite(usage.durationSeconds, 0),
      p_word_count: finite(usage.wordCount, 0),
      p_token_count: finite(usage.tokenCount, 0),
      p_cost_usd: finite(usage.costUsd, 0),
      p_usage_kind: usage.usageKind ?? 'transcription',
      p_status: usage.status ?? 'success',
      p_error_code: usage.errorCode ?? null,
      p_latency_ms: finite(usage.latencyMs, null),
    }))
  } catch (error) {
    console.warn('BYOK usage logging failed', error)
    return { error }
  }
}

/**
 * The shared path of both loggers: session, then details, then the remote procedure. A rejection
 * by the backend is logged and returned here; thrown errors are left to the caller's `catch`.
 */
async function call(
  procedure: string,
  rejection: string,
  subject: string,
  gather: () => Promise<Properties>,
): Promise<LogAnswer> {
  const client = await ensureSupabaseSessionHydrated()
  const { data: held } = await client.auth.getSession()
  if (!held.session?.access_token) return { skipped: true, reason: 'not-authenticated' }
  const { data: id, error } = await client.rpc(procedure, await gather())
  if (!error) return { id, error: null }
  console.warn(rejection, subject, error)
  return { error }
}

/**
 * `getProfile` can reject as well as return an error. Both give null here, so the event still goes
 * out, without profile details.
 */
async function readProfile() {
  try {
    return (await getProfile()).profile
  } catch (error) {
    console.warn('Analytics profile snapshot unavailable', error)
    return null
  }
}

/** Stays the same for the lifetime of the page. */
export function getAnalyticsSessionId(): string {
  const kept = window.sessionStorage?.getItem(ANALYTICS_SESSION_KEY)
  // `sessionStorage` survives a reload, so a reloaded window continues the same analytics session.
  if (kept) return kept
  const id = `session-${crypto.randomUUID()}`
  window.sessionStorage?.setItem(ANALYTICS_SESSION_KEY, id)
  return id
}

function expectedLanguages(): string[] {
  // Codes are normalised before the set removes duplicates and cut last, so the limit counts
  // distinct codes.
  const codes = getLanguageHints().map((code) => code.trim().toLowerCase())
  return [...new Set(codes.filter(Boolean))].slice(0, MAX_LANGUAGE_HINTS)
}

/**
 * `Number.isFinite` does not convert its argument, so undefined, null and numeric strings such as
 * "5" get the fallback too.
 */
const finite = <Fallback>(value: unknown, fallback: Fallback) => (Number.isFinite(value) ? (value as number) : fallback)

function sanitizeProperties(properties: object): Properties {
  // Keys are compared trimmed and in lower case, so " Prompt " is blocked like "prompt". Only
  // whole keys match: "prompt_length" would be kept.
  const kept = Object.entries(properties)
    .map(([key, value]) => [key.trim(), value] as const)
    .filter(([key]) => key && !BLOCKED_PROPERTY_KEYS.has(key.toLowerCase()))
    .map(([key, value]) => [key, sanitizeValue(value)] as const)
    .filter(([, value]) => value !== undefined)
  const sanitized = Object.fromEntries(kept)
  // Measured after texts and lists were shortened, so one very long text alone does not exceed the
  // limit. Beyond it the marker replaces the whole object, not just the excess.
  const size = JSON.stringify(sanitized).length
  return size <= MAX_PROPERTIES_BYTES ? sanitized : { truncated: true, original_size_bytes: size }
}

/** Returns undefined for values that cannot be sent. */
function sanitizeValue(value: unknown): unknown {
  if (value === null || typeof value === 'boolean') return value
  if (typeof value === 'number') return finite(value, null)
  if (typeof value === 'string') return value.slice(0, MAX_STRING_LENGTH)
  if (Array.isArray(value)) {
    const items = value.slice(0, MAX_LIST_LENGTH).map(sanitizeValue)
    return items.filter((item) => item !== undefined)
  }
  // Nested objects go through the same key filter and size limit, so blocked keys are dropped at
  // every depth and an oversized inner object is replaced by its own marker. Functions, symbols
  // and bigints end up undefined and are left out.
  return typeof value === 'object' ? sanitizeProperties(value) : undefined
}
