import { createError } from '../../../shared/errors'
import { liveSpeechAddresses } from '../../../shared/serviceAddresses'
import { createDeepgramStreamingToken } from '../../cloud/supabaseCloud'

const LISTEN_URL = /^wss:\/\/api\.([a-z]+\.)?deepgram\.com\/v1\/listen$/i

/** Every run gets its own token: the ledger entry that comes with it can be settled only once. */
export async function createDeepgramTemporaryToken() {
  console.log('[DG-LIVE renderer] requesting temporary token via Cloud Run')
  const session = await createDeepgramStreamingToken({ expiresInSeconds: 60, maxSessionDurationSeconds: 600 })
  if (!session.liveSessionId) {
    throw createError('deepgram-live-session-id-missing', 'Cloud Run did not return a Deepgram live session id.')
  }
  console.log('[DG-LIVE renderer] temporary token received', { expiresInSeconds: session.expiresInSeconds })
  return session
}

/** Any address other than Deepgram's own listen endpoint is replaced, so that the token and the audio go nowhere else. */
export function buildDeepgramWebSocketUrl(baseUrl: string | null = null, language = 'multi'): string {
  const url = new URL(baseUrl && LISTEN_URL.test(baseUrl) ? baseUrl : liveSpeechAddresses.deepgram.eu)
  url.search = new URLSearchParams({
    model: 'nova-3',
    language,
    encoding: 'linear16',
    sample_rate: '16000',
    channels: '1',
    interim_results: 'true',
    punctuate: 'true',
    smart_format: 'true',
    mip_opt_out: 'true',
    endpointing: '300',
    utterance_end_ms: '1000',
    vad_events: 'true',
  }).toString()
  return url.href
}
