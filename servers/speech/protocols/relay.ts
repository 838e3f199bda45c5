/*
 * Waits for a start message, replies that it is ready, and then forwards transcripts until
 * finalize leads to a completed message.
 */
import type { Protocol } from '../caller'

/** The managed cloud's relay for Amazon Transcribe and Gemini. The token is the second subprotocol. */
export const relay: Protocol = (caller, redeemKey) => {
  const fail = (code: string, message: string) => caller.sendLast({ type: 'error', code, message })

  caller.onFirstMessage((start) => {
    // The key is redeemed before the message is checked, so a wrong first message still uses it
    // up.
    if (!redeemKey(caller.subprotocols[1])) return fail('relay-unauthorized', 'Invalid token')
    if (start?.type !== 'start') return fail('relay-start-missing', 'The first message must be the start.')
    let result = 0
    caller.send({ type: 'ready' })
    const endAudio = caller.listenToUtterances(
      ({ text, isFinal }) => {
        // Guesses repeat the id that their final text will carry: result-0 until final, then
        // result-1.
        const resultId = `result-${isFinal ? result++ : result}`
        caller.send({ type: 'transcript', resultId, text, isFinal, languageCode: 'en-US' })
      },
      () => caller.send({ type: 'completed' }),
    )
    caller.onMessage('finalize', endAudio)
  })
}
