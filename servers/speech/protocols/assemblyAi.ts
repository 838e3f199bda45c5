/*
 * Checks the token and the sample rate, then turns each heard utterance into a Turn message.
 * Guesses and the final text of one utterance share a turn number, and ending the audio leads to
 * the closing summary.
 */
import { randomUUID } from 'node:crypto'
import type { Protocol } from '../caller'

const milliseconds = (seconds: number) => Math.round(seconds * 1000)

/** The URL carries the token and the settings. Sends Begin, then Turns, then Termination in reply to Terminate. */
export const assemblyAi: Protocol = (caller, redeemKey) => {
  // Redeeming uses up the token, so a connection then refused for its sample rate needs a new one.
  if (!redeemKey(caller.query.get('token'))) return caller.close(1008, 'Invalid token')
  if (caller.query.get('sample_rate') !== '16000') return caller.close(1008, 'Only 16000 Hz is supported.')
  const beganAt = Date.now()
  // Rises only after a final text: two guesses and their final are all turn 0, and the next guess
  // is turn 1.
  let turnOrder = 0
  // End of the last utterance heard, so it stays 0 for silence.
  let audioSeconds = 0

  caller.send({ type: 'Begin', id: randomUUID() })
  const endAudio = caller.listenToUtterances(
    ({ text, isFinal, end, words }) => {
      audioSeconds = end
      caller.send({
        type: 'Turn',
        turn_order: isFinal ? turnOrder++ : turnOrder,
        end_of_turn: isFinal,
        transcript: text,
        utterance: isFinal ? text : '',
        language_code: 'en',
        words: words.map((word) => ({
          text: word.text,
          start: milliseconds(word.start),
          end: milliseconds(word.end),
          word_is_final: isFinal,
        })),
      })
    },
    () =>
      caller.sendLast({
        type: 'Termination',
        session_duration_seconds: (Date.now() - beganAt) / 1000,
        audio_duration_seconds: audioSeconds,
      }),
  )
  caller.onMessage('Terminate', endAudio)
}
