/*
 * Gets the words of a recording from its live run, or from the clip by batch transcription. A
 * failed live run leads to batch only if there is a clip, the run was not aborted and the policy
 * accepts the error; otherwise the caller receives an error. With neither clip nor live text the
 * result is the microphone error on each path.
 */
import { createError, type ErrorFields, readError } from '../../../shared/errors'
import type { LiveProviderId } from '../../../shared/liveTranscription'
import type { DictationRun } from './dictationRun'
import type { DictationSettings } from './dictationSettings'
import { shouldFallbackLiveToBatch } from './liveFallback'
import type { LiveTranscript } from './liveTranscript'
import type { PipelineTiming } from './pipelineTiming'

/**
 * Shared with the error handler, which recognises this failure by its code.
 */
export const MICROPHONE_FAILED_CODE = 'microphone-failed'

/**
 * A clip that never had a live run has no `live` and `isFallback` false; after a failed live run
 * `live` is absent too, but `isFallback` is true.
 */
export interface Transcript {
  text: string
  /** Absent after a batch transcription. */
  live?: LiveTranscript
  /** Whether batch transcription was used because the live run failed. */
  isFallback: boolean
}

interface TranscriptionContext {
  durationSeconds: number
  settings: DictationSettings
  timing: PipelineTiming
}

/** Returns the live run's text. Uses batch transcription if there was no live run or it failed. */
export async function transcribeRecording(run: DictationRun, context: TranscriptionContext): Promise<Transcript> {
  const { runId, liveProvider: provider, audioBlob } = run.recording
  const { timing, settings } = context
  if (!provider) return { text: await transcribeClip(run, context), isFallback: false }

  timing.liveAwaitStartedAt = performance.now()
  try {
    const result = await run.awaitLiveTranscriptionResult({ runId })
    timing.liveResultAt = performance.now()
    // With a clip, an empty live text is returned as it is and does not cause a batch run. This
    // throw lands in the catch below, which raises the same error again.
    if (!audioBlob && !result.text.trim()) throw microphoneFailed()
    return { text: result.text, live: { provider, result }, isFallback: false }
  } catch (error) {
    timing.liveResultAt = performance.now()
    // Tested before the abort, so without a clip any live failure surfaces as the microphone
    // error.
    if (!audioBlob) throw microphoneFailed()
    if (run.signal.aborted || !shouldFallbackLiveToBatch(provider, error)) throw error
    reportFallback(run, provider, readError(error), settings)
  }
  return { text: await transcribeClip(run, context, 'live_batch_fallback'), isFallback: true }
}

async function transcribeClip(
  { recording, transcribeAudio }: DictationRun,
  { durationSeconds, settings }: TranscriptionContext,
  usageContext?: 'live_batch_fallback',
): Promise<string> {
  if (!recording.audioBlob) throw microphoneFailed()
  // Spreading `false` adds nothing, so `rawPrompt` is present only for spoken questions.
  return transcribeAudio(recording.audioBlob, {
    durationSeconds,
    serviceMode: recording.serviceMode,
    agentMode: settings.agentMode,
    styleMode: settings.styleMode,
    languageOverride: settings.language,
    usageContext,
    ...(recording.mode === 'prompt' && { rawPrompt: true }),
  })
}

/** There is no clip and no live text: nothing was captured. */
const microphoneFailed = () => createError(MICROPHONE_FAILED_CODE, 'MICROPHONE_FAILED')

function reportFallback(
  { recording, logAnalyticsEvent }: DictationRun,
  provider: LiveProviderId,
  { code, status, message }: ErrorFields,
  settings: DictationSettings,
): void {
  console.warn('[LIVE renderer] live transcription failed; falling back to batch Cloud Run transcription', {
    provider,
    code,
    status,
    message,
  })
  // An empty code or message is passed over, down to a name such as soniox-live-fallback, while a
  // status of 0 is kept because `??` replaces only null and undefined.
  const properties = {
    provider,
    model: provider === 'soniox' ? 'stt-rt-v6' : 'nova-3-multi',
    fallback_target: 'cloud_run_transcribe',
    error_code: code || message || `${provider}-live-fallback`,
    status: status ?? null,
    recording_mode: recording.mode,
    style_mode: settings.styleMode ?? 'default',
    agent_mode: settings.agentMode,
  }
  logAnalyticsEvent('live_stt_fallback_to_batch', properties, { eventCategory: 'error' })
}
