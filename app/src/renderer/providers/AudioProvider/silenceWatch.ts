/** Stops a recording that was left running: it warns twice, and stops after two minutes without speech. */
import type { PlainTranscriptionStatus } from '../../../shared/transcriptionStatus'
import { chooseCaptureTail } from './captureTail'

const POLL_MS = 1000
/** A provider reports speech again and again while it lasts. After a lost connection, it never reports the end. */
const PROVIDER_SPEECH_MS = 2000

type Stage = 'active' | 'warning' | 'countdown' | 'stop'

/** From the longest silence to the shortest. */
const STAGES: { stage: Stage; afterMs: number; status: PlainTranscriptionStatus }[] = [
  { stage: 'stop', afterMs: 120_000, status: 'silence-auto-stopped' },
  { stage: 'countdown', afterMs: 90_000, status: 'silence-auto-stop-warning' },
  { stage: 'warning', afterMs: 60_000, status: 'long-silence' },
]

/** Monitors one recording. Activity after `end` is ignored. */
export function startSilenceWatch() {
  let lastActivityAt = performance.now()
  /** Unlike `lastActivityAt`, this is set only by speech, not by the start of the recording. */
  let lastMeaningfulActivityAt: number | undefined
  let isProviderHearingSpeech = false
  let stage: Stage = 'active'
  let isOver = false
  const poll = setInterval(checkSilence, POLL_MS)

  function checkSilence() {
    const inactiveMs = Math.round(performance.now() - lastActivityAt)
    const reached = STAGES.find(({ afterMs }) => inactiveMs >= afterMs)
    if (!reached || reached.stage === stage) return
    console.log('[LIVE inactivity] stage changed', { previousStage: stage, nextStage: reached.stage, inactiveMs })
    stage = reached.stage
    window.desktopAPI.sendTranscriptionStatus(reached.status)
    if (stage === 'stop') window.desktopAPI.setIsRecording(false, { triggerSource: 'auto_silence' })
  }

  function noteActivity({ source = 'provider-text' }: { source?: string }) {
    if (isOver) return
    lastActivityAt = performance.now()
    lastMeaningfulActivityAt = lastActivityAt
    if (stage === 'active') return
    console.log('[LIVE inactivity] activity resumed', { source, previousStage: stage })
    stage = 'active'
    window.desktopAPI.sendTranscriptionStatus('turn-received')
  }

  return {
    noteActivity,
    noteProviderSpeechState({ active }: { active: boolean }) {
      isProviderHearingSpeech = active
      noteActivity({ source: active ? 'provider-speech-start' : 'provider-speech-end' })
    },
    chooseCaptureTail() {
      const now = performance.now()
      const providerSpeechActive = isProviderHearingSpeech && now - lastActivityAt < PROVIDER_SPEECH_MS
      return chooseCaptureTail({ providerSpeechActive, lastMeaningfulActivityAt, now })
    },
    end() {
      isOver = true
      clearInterval(poll)
    },
  }
}
