/** Channels that store the user's API keys, the sign-in session and the sign-in state. */
import type { AuthStateNonce, StoredAuthSession } from '../../shared/signIn'
import { answer } from '../messaging/channels'
import { openSecretStore, type SecretAccount, type SecretStore } from '../storage/secretStore'

/**
 * The default opens the real store when the function is called without an argument. Tests pass
 * their own.
 */
export function setupSecureStoreHandlers(secrets: SecretStore = openSecretStore()): void {
  // Serves for saving and for clearing: a key that is blank or not a string is written as empty
  // text. The result is true or an exception, never false, so a page cannot overlook a key that
  // was not kept.
  const saveKey = async (account: SecretAccount, key: unknown): Promise<true> => {
    const text = typeof key === 'string' ? key.trim() : ''
    const isKept = await secrets.write(account, text)
    // A write that answers false matters only if there was a key to keep. Clearing without a store
    // succeeds.
    if (text && !isKept) throw new Error('Secure storage is unavailable.')
    return true
  }
  answer('secure-store:get-api-key', () => secrets.read('user-openai-api-key'))
  answer('secure-store:set-api-key', (_event, key) => saveKey('user-openai-api-key', key))
  answer('secure-store:clear-api-key', () => saveKey('user-openai-api-key', ''))
  answer('secure-store:get-gemini-api-key', () => secrets.read('user-gemini-api-key'))
  answer('secure-store:set-gemini-api-key', (_event, key) => saveKey('user-gemini-api-key', key))
  answer('secure-store:clear-gemini-api-key', () => saveKey('user-gemini-api-key', ''))
  answer('secure-store:get-gateway-token', () => secrets.read('whisperlivekit-gateway-token'))
  answer('secure-store:set-gateway-token', (_event, token) => saveKey('whisperlivekit-gateway-token', token))

  answer('secure-store:get-session', async () => {
    // A store that cannot be read counts as having no session. The API keys differ: their read
    // errors reach the page, which must not take a locked store for a missing key.
    const text = await secrets.read('supabase-session').catch(() => '')
    try {
      return text ? (JSON.parse(text) as StoredAuthSession) : null
    } catch {
      // The parser's message would quote the text.
      console.error('secureStoreHandlers: Failed to parse stored session')
      return null
    }
  })
  answer('secure-store:set-session', async (_event, session) => {
    const kept = normalizeSessionForStorage(session)
    // A session without both tokens removes the stored one, so that old tokens do not outlive it.
    // The answer then tells whether the removal worked.
    if (!kept) return clearSession(secrets)
    // Treats a rejected write like one that answers false. The page gets false in both cases
    // instead of an exception.
    if (await secrets.write('supabase-session', JSON.stringify(kept)).catch(() => false)) return true
    console.warn('secureStoreHandlers: The session was not kept. Sign-in goes on with the session in memory only.')
    return false
  })
  answer('secure-store:clear-session', () => clearSession(secrets))

  answer('secure-store:get-auth-state', async () => {
    try {
      // Empty text, damaged JSON and a failed read all end in the catch and give null.
      return JSON.parse(await secrets.read('auth-state-nonce')) as AuthStateNonce
    } catch {
      return null
    }
  })
  const saveNonce = async (text: string): Promise<true> => {
    await secrets.write('auth-state-nonce', text)
    return true
  }
  answer('secure-store:set-auth-state', (_event, state) => {
    // The time is taken in the main process, in milliseconds, and not accepted from the page.
    const nonce: AuthStateNonce = { state, timestamp: Date.now() }
    return saveNonce(JSON.stringify(nonce))
  })
  answer('secure-store:clear-auth-state', () => saveNonce(''))
}

async function clearSession(secrets: SecretStore): Promise<boolean> {
  try {
    // Empty text stands for no session: get-session returns null for it without parsing.
    await secrets.write('supabase-session', '')
    return true
  } catch (error) {
    console.warn('secureStoreHandlers: Failed to clear session', error)
    return false
  }
}

/** Returns only the two tokens, or null when one is missing. */
function normalizeSessionForStorage(session: unknown): StoredAuthSession | null {
  // The session comes from a page, so its type is not relied on. Null becomes an empty object here
  // and fails the check below.
  const { access_token, refresh_token } = (session ?? {}) as Partial<Record<keyof StoredAuthSession, unknown>>
  if (typeof access_token !== 'string' || typeof refresh_token !== 'string') return null
  // Empty tokens count as missing. The new object leaves out further fields of the session, such
  // as the user.
  return access_token && refresh_token ? { access_token, refresh_token } : null
}
