import type { Protocol } from '../caller'

/** The URL carries the token. The server closes the socket after replying to stop_recording. */
export const gladia: Protocol = (caller, redeemKey) => {
  if (!redeemKey(caller.query.get('token'))) return caller.sendLast({ type: 'error', message: 'Invalid token' })
  let segment = 0
  const endAudio = caller.listenToUtterances(
    ({ text, isFinal, start, end }) => {
      const id = `segment-${isFinal ? segment++ : segment}`
      const utterance = { text, language: 'en', start, end }
      caller.send({ type: 'transcript', data: { id, is_final: isFinal, utterance } })
    },
    () => caller.close(1000),
  )
  caller.onMessage('stop_recording', endAudio)
}
