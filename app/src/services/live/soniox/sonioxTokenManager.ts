import { createSonioxStreamingToken } from '../../cloud/supabaseCloud'
import { redactToken } from '../liveSessionUtils'

export type SonioxCredentials = Awaited<ReturnType<typeof createSonioxStreamingToken>>

/**
 * A key for one run alone. It is never kept or shared: it opens one session, and its ledger id is the reservation of that run,
 * so that a cancelled run cancels nothing but its own.
 */
export async function createSonioxTemporaryToken(): Promise<SonioxCredentials> {
  console.log('[SONIOX-LIVE renderer] requesting single-use temporary token via Cloud Run')
  const credentials = await createSonioxStreamingToken({ expiresInSeconds: 60, maxSessionDurationSeconds: 600 })
  const { expiresInSeconds, websocketUrl } = credentials
  const received = { expiresInSeconds, websocketUrl: redactToken(websocketUrl) }
  console.log('[SONIOX-LIVE renderer] temporary token received', received)
  return credentials
}
