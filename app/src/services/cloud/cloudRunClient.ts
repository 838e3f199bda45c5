/** What all requests to the managed cloud share: the user's session, a second try after a refusal, and one kind of error. */

import type { Session, SupabaseClient } from '@supabase/supabase-js'
import { errorWith } from '../../shared/errors'
import type { ProviderMode } from '../providers'

/** Every failure of the managed cloud. A lost connection, a time-out and an abort keep the errors of `fetch`. */
export interface CloudRunError extends Error {
  /** The HTTP status, or the one that a refusal on this side stands for. */
  status?: number
  /** The one to switch on. */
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
  errorWith(message, fields)

export const DESKTOP_CLOUD_HEADERS = { 'X-Vudedir-Client': 'desktop-app', 'X-Vudedir-Platform': 'electron' }

interface SendOptions {
  /** For each attempt, the reading of its answer included. None when 0. */
  timeoutMs?: number
  signal?: AbortSignal
}

/** A deployment's settings can still hold the placeholder of their template. */
export const isCloudRunConfigured = (address: string) => Boolean(address) && !address.includes('GOOGLE_CLOUD_RUN')

export const missingAddressText = (region: string) =>
  `Cloud Run URL not configured for region ${region.toUpperCase()}. Please check your cloudSettings`

/** For live speech, whose stored requests wait until there is an address. */
export const missingAddressError = (message: string) =>
  createCloudRunError(message, { status: 400, code: 'cloud-run-url-missing' })

/** The session for one attempt. With `forceRefresh` a new one, as long as the backend gives one. */
export async function getAuthenticatedSession(
  supabase: SupabaseClient,
  { forceRefresh = false } = {},
): Promise<Session> {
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

/** Sends once more, with a refreshed session, when the first answer is a 401. */
export async function fetchCloudRunWithAuthRetry(
  supabase: SupabaseClient,
  url: string,
  buildRequestInit: (session: Session) => RequestInit,
  { timeoutMs = 0, signal }: SendOptions = {},
): Promise<Response> {
  const attempt = (session: Session) => {
    const signals = [...(timeoutMs > 0 ? [AbortSignal.timeout(timeoutMs)] : []), ...(signal ? [signal] : [])]
    return fetch(url, { ...buildRequestInit(session), signal: AbortSignal.any(signals) })
  }
  const response = await attempt(await getAuthenticatedSession(supabase))
  if (response.status !== 401) return response
  void response.body?.cancel()
  return attempt(await getAuthenticatedSession(supabase, { forceRefresh: true }))
}

/** Posts JSON or a form in the name of the signed-in user. */
export function postToCloudRun(supabase: SupabaseClient, url: string, content: object, options?: SendOptions) {
  const isForm = content instanceof FormData
  const body = isForm ? content : JSON.stringify(content)
  // A form's type holds its boundary, which only the browser knows.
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

/** The answer's JSON, else its text; nothing when it is empty or cannot be read. */
export async function readCloudAnswer(response: Response): Promise<unknown> {
  const text = await response.text().catch(() => '')
  return parseJson(text, text || undefined)
}

/** The fields of what may be an object. */
export const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {}

const firstText = (...candidates: unknown[]) =>
  candidates.find((candidate): candidate is string => typeof candidate === 'string' && candidate !== '')

/** For uploads, questions and translations. */
export function cloudRunErrorOf({ status }: Response, answer: unknown, fallback: string): CloudRunError {
  const { error, message, code } = fieldsOf(answer)
  return createCloudRunError(firstText(answer, error, message) ?? fallback, { status, code: firstText(code) })
}

/** For rewriting and cleanup, whose answers can carry the error of the language model as JSON text. */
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
