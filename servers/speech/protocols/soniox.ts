/*
 * Delays all checks until the first message, so that refusals reach the client as JSON errors on
 * an open socket. After that, progress from the dictation passes through unchanged, and the
 * finished one is sent as the last message.
 */
import { randomUUID } from 'node:crypto'
import type { Protocol } from '../caller'

/** The key comes with the handshake, the first message is the configuration, and an empty text frame ends the audio. */
export const soniox: Protocol = (caller, redeemKey) => {
  const fail = (error_code: number, error_type: string, error_message: string) =>
    caller.sendLast({ tokens: [], error_code, error_type, error_message, request_id: randomUUID() })
  const [subprotocol, key] = caller.subprotocols
  // A key after any other subprotocol is ignored, which leaves the bearer token as the only
  // source.
  const subprotocolKey = subprotocol === 'soniox-api-key' ? key : undefined

  caller.onFirstMessage((configuration) => {
    if (!configuration) return fail(400, 'invalid_request', 'The first message must be the configuration.')
    // Comes before redeeming, so a key that was sent twice remains unspent.
    if (subprotocolKey && caller.bearerToken) return fail(400, 'invalid_request', 'The API key was sent twice.')
    if (!redeemKey(subprotocolKey ?? caller.bearerToken)) {
      return fail(401, 'unauthenticated', 'Incorrect API key provided.')
    }
    // The key is already used up here, so a retry with the right format needs a new one.
    if (configuration.audio_format !== 'pcm_s16le' || configuration.sample_rate !== 16_000) {
      return fail(400, 'invalid_request', 'Only pcm_s16le at 16000 Hz is supported.')
    }
    const endAudio = caller.listen(
      (progress) => (progress.finished ? caller.sendLast(progress) : caller.send(progress)),
      (message) => fail(503, 'unavailable', message),
    )
    caller.onEmptyFrame('text', endAudio)
  })
}
