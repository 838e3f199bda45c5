import { ownKeyAddresses } from '../shared/serviceAddresses'

export interface KeyCheck {
  ok: boolean
  message: string
}

/** A key is valid if its provider accepts it for listing the models. */
export const verifyOpenAiKey = (key: string) =>
  check(key, (trimmed) =>
    fetch(`${ownKeyAddresses.openAi}/models`, { headers: { Authorization: `Bearer ${trimmed}` } }),
  )

export const verifyGeminiKey = (key: string) =>
  check(key, (trimmed) => fetch(`${ownKeyAddresses.gemini}/models?key=${encodeURIComponent(trimmed)}`))

async function check(key: string, listModels: (trimmed: string) => Promise<Response>): Promise<KeyCheck> {
  const trimmed = key.trim()
  if (!trimmed) return { ok: false, message: 'No API key provided' }
  try {
    const response = await listModels(trimmed)
    if (response.ok) return { ok: true, message: 'API key validated successfully.' }
    const answer = await response.json().catch(() => undefined)
    return { ok: false, message: answer?.error?.message || response.statusText || 'Unknown error' }
  } catch (error) {
    return { ok: false, message: (error instanceof Error && error.message) || 'Network error' }
  }
}
