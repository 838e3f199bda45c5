import type { Protocol } from '../caller'

/** Every update repeats all lines, and an empty binary frame ends the audio. Valid gateway tokens start with "wlk-". */
export const whisperLiveKit: Protocol = (caller) => {
  if (!caller.query.get('token')?.startsWith('wlk-')) return caller.close(1008, 'Invalid token')
  const lines: object[] = []

  caller.send({ type: 'config' })
  const endAudio = caller.listenToUtterances(
    ({ text, isFinal, start, end }) => {
      if (isFinal) lines.push({ text, start, end, detected_language: 'en' })
      caller.send({ lines, buffer_transcription: isFinal ? '' : text })
    },
    () => caller.sendLast({ type: 'ready_to_stop' }),
  )
  caller.onEmptyFrame('binary', endAudio)
}
