import { randomUUID } from 'node:crypto'
import type { Protocol } from '../caller'

/** The first message is the configuration, and an empty text frame ends the audio. */
export const soniox: Protocol = (caller, redeemKey) => {
  const fail = (error_code: number, error_type: string, error_message: string) =>
    caller.sendLast({ tokens: [], error_code, error_type, error_message, request_id: randomUUID() })
  const [subprotocol, key] = caller.subprotocols

  caller.onFirstMessage((configuration) => {
    if (!configuration) return fail(400, 'invalid_request', 'The first message must be the configuration.')
    if (!redeemKey(configuration.api_key ?? (subprotocol === 'soniox-api-key' && key))) {
      return fail(401, 'unauthenticated', 'Incorrect API key provided.')
    }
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
