/**
 * The backend session in the credential store. Refresh tokens are single-use, so two windows refreshing the same
 * session would sign each other out. One window therefore owns the session and refreshes, saves and clears it; the
 * others only read it.
 */
import type { StoredAuthSession } from '../../shared/signIn'
import { withLimit } from '../../utils/withLimit'

const SESSION_HYDRATION_READ_TIMEOUT_MS = 3000

let isOwner = false

/** The main window calls this before it uses the backend. */
export function ownSavedSession(): void {
  isOwner = true
}

export const ownsSavedSession = () => isOwner

/** Returns null without a bridge, or if a token is missing. */
export async function readSavedSession(): Promise<StoredAuthSession | null> {
  const reading = Promise.resolve(window.vudedirAuth?.getSecureSession?.())
  const saved = (await withLimit('Secure session read', SESSION_HYDRATION_READ_TIMEOUT_MS, reading)) as
    | Record<string, string>
    | null
    | undefined
  const access_token = saved?.access_token || saved?.accessToken
  const refresh_token = saved?.refresh_token || saved?.refreshToken
  return access_token && refresh_token ? { access_token, refresh_token } : null
}

export async function saveSession({ access_token, refresh_token }: StoredAuthSession): Promise<void> {
  if (isOwner) await window.vudedirAuth?.saveSecureSession({ access_token, refresh_token })
}

/** Throws if the credential store did not delete the session. */
export async function clearSavedSession(): Promise<void> {
  if (!isOwner) return
  const isCleared = await window.vudedirAuth?.clearSecureSession()
  if (isCleared === false) throw new Error('The credential store did not delete the saved session.')
}
