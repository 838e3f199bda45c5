import { EARLY_UNRECOGNIZED_SPEECH_MS, readLocalSpeechLanguage } from '../../../local/localLanguage'
import type { AudioRecorder } from '../../audio/audioRecorder'
import type { Recording } from './recording'

const POLL_MS = 1000

/**
 * Warns during a Local dictation when the user keeps speaking and no text appears, which usually means that the wrong speech
 * language is set. Returns nothing for a recording where that cannot be the cause.
 */
export function startSpeechLanguageWatch({ liveProvider, mode }: Recording, recorder: AudioRecorder) {
  if (liveProvider !== 'local' || mode === 'prompt') return undefined
  const language = readLocalSpeechLanguage()
  if (language === 'auto') return undefined

  let isWarningShown = false
  const poll = setInterval(() => {
    if (recorder.getSignalStats().speechMs < EARLY_UNRECOGNIZED_SPEECH_MS) return
    clearInterval(poll)
    isWarningShown = true
    console.log('[Vudedir Local] speech heard but not recognized yet', { language })
    window.desktopAPI.sendTranscriptionStatus('local-speech-unrecognized', { language, early: true })
  }, POLL_MS)

  function end() {
    clearInterval(poll)
    isWarningShown = false
  }

  return {
    end,
    noteRecognizedText() {
      if (isWarningShown) window.desktopAPI.sendTranscriptionStatus('local-speech-recognized')
      end()
    },
  }
}
