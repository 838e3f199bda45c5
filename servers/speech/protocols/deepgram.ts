/*
 * Admits a client by its subprotocol token and audio settings, then wraps guesses and final texts
 * in one result shape. Finishing the audio sends an empty final result and leaves the socket open
 * until CloseStream.
 */
import type { Heard, Protocol } from '../caller'

/**
 * The empty result that answers Finalize is final, but speech_final stays false because no speech
 * ended there.
 */
const results = ({ text, isFinal, words }: Pick<Heard, 'text' | 'isFinal' | 'words'>) => ({
  type: 'Results',
  is_final: isFinal,
  speech_final: isFinal && text !== '',
  channel: {
    alternatives: [
      {
        transcript: text,
        words: words.map(({ text: word, start, end }) => ({ word, start, end })),
        languages: [{ language: 'en' }],
      },
    ],
  },
})

/** The token is the second subprotocol. Finalize is answered with a final result, and the client closes the stream. */
export const deepgram: Protocol = (caller, redeemKey) => {
  const { query, subprotocols } = caller
  // The key is redeemed only after "bearer" matches, so another first subprotocol leaves it
  // unspent.
  if (subprotocols[0] !== 'bearer' || !redeemKey(subprotocols[1])) return caller.close(1008, 'Invalid token')
  if (query.get('encoding') !== 'linear16' || query.get('sample_rate') !== '16000') {
    return caller.close(1008, 'Only linear16 at 16000 Hz is supported.')
  }
  const endAudio = caller.listenToUtterances(
    (heard) => caller.send(results(heard)),
    () => caller.send(results({ text: '', isFinal: true, words: [] })),
  )
  caller.onMessage('Finalize', endAudio)
  caller.onMessage('CloseStream', () => caller.close(1000))
}
