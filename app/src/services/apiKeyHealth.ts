import { ownKeyAddresses } from '../shared/serviceAddresses'

export interface KeyCheck {
  ok: boolean
  /** False if the provider gave no verdict, for example without a connection. */
  isRejected: boolean
  message: string
}

/** A key is valid if its provider accepts it for listing the models. */
export const verifyOpenAiKey = (key: string) =>
  check(key, `${ownKeyAddresses.openAi}/models`, (trimmed) => ({ Authorization: `Bearer ${trimmed}` }))

export const verifyGeminiKey = (key: string) =>
  check(key, `${ownKeyAddresses.gemini}/models`, (trimmed) => ({ 'x-goog-api-key': trimmed }))

const LONGEST_CHECK_MS = 15_000
/** Gemini answers 400 to a bad key. */
const REJECTED = [400, 401, 403]

async function check(key: string, address: string, headersFor: (trimmed: string) => HeadersInit): Promise<KeyCheck> {
  const trimmed = key.trim()
  if (!trimmed) return { ok: false, isRejected: true, message: 'No API key provided' }
  try {
    const signal = AbortSignal.timeout(LONGEST_CHECK_MS)
    const response = await fetch(address, { headers: headersFor(trimmed), signal })
    if (response.ok) return { ok: true, isRejected: false, message: 'API key validated successfully.' }
    const answer = await response.json().catch(() => undefined)
    const reason = answer?.error?.message
    // Without a reason, something else may have answered, such as a firewall or the sign-in page of a public network.
    // A restricted key may transcribe, but not list the models.
    const isRejected = Boolean(reason) && REJECTED.includes(response.status) && !/missing scopes/i.test(reason)
    return { ok: false, isRejected, message: reason || response.statusText || 'Unknown error' }
  } catch (error) {
    return { ok: false, isRejected: false, message: (error instanceof Error && error.message) || 'Network error' }
  }
}
