/** Shared by all managed cloud requests: authentication, one retry after a 401, and the error type. */

import type { Session, SupabaseClient } from '@supabase/supabase-js'
import { errorWith } from '../../shared/errors'
import type { FailureKind } from '../../shared/failures'
import { withLimit } from '../../utils/withLimit'
import type { ProviderMode } from '../providers'

/** A managed cloud failure. Network errors, time-outs and aborts are passed on unchanged from `fetch`. */
export interface CloudRunError extends Error {
  /** The HTTP status, or an equivalent one for a failure raised on this side. */
  status?: number
  /** Machine-readable; callers branch on this. */
  code?: string
  details?: string | null
  /** Whole seconds. */
  retryAfter?: number
  requestId?: string | null
  /** The request is stored and will be sent again. */
  liveUsagePending?: boolean
  payload?: unknown
  providerMode?: ProviderMode
}

export const createCloudRunError = (message: string, fields: Partial<CloudRunError> = {}): CloudRunError =>
  errorWith(message, { name: 'CloudRunError', ...fields })

const DESKTOP_CLOUD_HEADERS = { 'X-Vudedir-Client': 'desktop-app', 'X-Vudedir-Platform': 'electron' }

/** Enough for the translation of ten minutes of speech. */
const LONGEST_ANSWER_MS = 120_000

interface SendOptions {
  /** Per attempt, including reading the response body. */
  timeoutMs?: number
  signal?: AbortSignal
}

/** A deployment's settings may still contain the template's placeholder. */
export const isCloudRunConfigured = (address: string) => Boolean(address) && !address.includes('GOOGLE_CLOUD_RUN')

export const missingAddressText = (region: string) =>
  `Cloud Run URL not configured for region ${region.toUpperCase()}. Please check your cloudSettings`

/** For live speech. The outbox recognises this code and keeps its requests until an address is configured. */
export const missingAddressError = (message: string) =>
  createCloudRunError(message, { status: 400, code: 'cloud-run-url-missing' })

/** While the sign-in server is unreachable, the client would try for half a minute per question. It goes on after this. */
const SESSION_WAIT_MS = 5000

/** Returns the session for one attempt. `forceRefresh` tries a refresh first. */
const getAuthenticatedSession = (supabase: SupabaseClient, options?: { forceRefresh: boolean }): Promise<Session> =>
  withLimit('The session', SESSION_WAIT_MS, askForSession(supabase, options))

async function askForSession(supabase: SupabaseClient, { forceRefresh = false } = {}): Promise<Session> {
  const refresh = () => supabase.auth.refreshSession()
  const current = () => supabase.auth.getSession()
  const failures: string[] = []
  for (const ask of forceRefresh ? [refresh, current, refresh] : [current, refresh]) {
    const { data, error } = await ask()
    if (data.session && !error) return data.session
    if (error) failures.push(error.message)
  }
  throw createCloudRunError(failures[0] || 'Not authenticated', { code: 'AUTH_SESSION_MISSING' })
}

/** After a 401, refreshes the session and retries once, unless another account has signed in meanwhile. */
export async function fetchCloudRunWithAuthRetry(
  supabase: SupabaseClient,
  url: string,
  buildRequestInit: (session: Session) => RequestInit,
  { timeoutMs = LONGEST_ANSWER_MS, signal }: SendOptions = {},
): Promise<Response> {
  const attempt = (session: Session) => {
    const signals = [AbortSignal.timeout(timeoutMs), ...(signal ? [signal] : [])]
    return fetch(url, { ...buildRequestInit(session), signal: AbortSignal.any(signals) })
  }
  const session = await getAuthenticatedSession(supabase)
  const response = await attempt(session)
  if (response.status !== 401) return response
  const fresh = await getAuthenticatedSession(supabase, { forceRefresh: true })
  if (fresh.user?.id !== session.user?.id) return response
  void response.body?.cancel()
  return attempt(fresh)
}

/** Posts JSON or a form as the signed-in user. */
export function postToCloudRun(supabase: SupabaseClient, url: string, content: object, options?: SendOptions) {
  const isForm = content instanceof FormData
  const body = isForm ? content : JSON.stringify(content)
  // The browser sets a form's content type, because it includes the boundary.
  const headers = { ...(!isForm && { 'Content-Type': 'application/json' }), ...DESKTOP_CLOUD_HEADERS }
  return fetchCloudRunWithAuthRetry(
    supabase,
    url,
    ({ access_token }) => ({ method: 'POST', headers: { Authorization: `Bearer ${access_token}`, ...headers }, body }),
    options,
  )
}

const parseJson = (text: string, otherwise?: unknown): unknown => {
  try {
    return JSON.parse(text)
  } catch {
    return otherwise
  }
}

/** Returns the body as JSON, or else as text. Undefined if it is empty or unreadable. */
export async function readCloudAnswer(response: Response): Promise<unknown> {
  const text = await response.text().catch(() => '')
  return parseJson(text, text || undefined)
}

/** Returns the value if it is an object, otherwise an empty one. */
export const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {}

const firstText = (...candidates: unknown[]) =>
  candidates.find((candidate): candidate is string => typeof candidate === 'string' && candidate !== '')

/** For uploads, questions and translations. A proxy's page is not the service's answer, whatever its status. */
export function cloudRunErrorOf({ status }: Response, answer: unknown, fallback: string): CloudRunError {
  const { error, message, code } = fieldsOf(answer)
  const reason = firstText(answer, error, message) ?? fallback
  if (/^\s*</.test(reason)) return createCloudRunError(fallback, { status, code: 'unreachable' satisfies FailureKind })
  return createCloudRunError(reason, { status, code: firstText(code) })
}

/** For rewriting and cleanup, whose responses may embed the language model's error as a JSON string. */
export function getCloudErrorDetails(errorPayload: unknown, fallbackStatus: number) {
  const answer = fieldsOf(errorPayload)
  const nested = typeof answer.error === 'string' ? parseJson(answer.error) : undefined
  const upstream = fieldsOf(fieldsOf(nested).error)
  const status = Number(upstream.code ?? answer.status ?? fallbackStatus) || fallbackStatus
  return {
    message: firstText(upstream.message, errorPayload, answer.message, answer.error) ?? 'Text enhancement failed',
    status,
    code: firstText(answer.code, upstream.status) ?? (status === 429 ? 'resource-exhausted' : undefined),
    payload: nested ?? errorPayload,
  }
}
