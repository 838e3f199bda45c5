import { createSonioxStreamingToken } from '../../cloud/supabaseCloud'
import { redactToken } from '../liveSessionUtils'

export type SonioxCredentials = Awaited<ReturnType<typeof createSonioxStreamingToken>>

/**
 * Keys are never cached or shared: each opens one session and carries that run's usage reservation, so cancelling one run
 * cannot release another's.
 */
export async function createSonioxTemporaryToken(): Promise<SonioxCredentials> {
  console.log('[SONIOX-LIVE renderer] requesting single-use temporary token via Cloud Run')
  const credentials = await createSonioxStreamingToken({ expiresInSeconds: 60, maxSessionDurationSeconds: 600 })
  const { expiresInSeconds, websocketUrl } = credentials
  const received = { expiresInSeconds, websocketUrl: redactToken(websocketUrl) }
  console.log('[SONIOX-LIVE renderer] temporary token received', received)
  return credentials
}
