import { readLocalSpeechLanguage } from '../../../local/localLanguage'
import { errorReason } from '../../../shared/errors'
import type { LocalVoiceResult } from '../../../shared/localActions'
import type { DictationRun } from './dictationRun'

/** Passes a question spoken to Ask in Local mode to the main process. Nothing is pasted, stored or counted here. */
export async function processLocalQuestion(run: DictationRun): Promise<void> {
  const { runId, snapshot } = run.recording
  run.pasteTurn.release()
  let heard: LocalVoiceResult
  try {
    const { text } = await run.awaitLiveTranscriptionResult({ runId })
    heard = { command: text, speechLanguage: readLocalSpeechLanguage() }
  } catch (error) {
    if (!run.signal.aborted) console.warn('[LOCAL] a spoken question was not transcribed', errorReason(error))
    heard = { error: true }
  }
  submitLocalVoice({ voiceId: snapshot.localActionId, ...(run.signal.aborted ? { cancelled: true } : heard) })
  run.sendStatus('completed')
}

/** The model's answer is not awaited: the Ask window shows its progress and can stop it. */
export function submitLocalVoice(result: LocalVoiceResult): void {
  window.desktopAPI.localActions
    .submitVoice(result)
    .catch((error) => console.warn('[LOCAL] a spoken question did not reach Ask', errorReason(error)))
}
