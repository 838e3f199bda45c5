/*
 * Runs one stopped dictation from its clip to the pasted text and its history entry. The run
 * supplies the recording, the cancel signal and the paste turn, while the timing and the history
 * checkpoint are created here and handed to the stages that fill them. Text comes from a live or a
 * batch transcript, goes through the text processor and an optional prompt, then waits for earlier
 * dictations before it is pasted. After long waits the checkpoint is asked whether this run still
 * owns its entry. Failures inside the main block meet in one catch.
 */
import { isUnrecognizedLocalSpeech } from '../../../local/localLanguage'
import { getByokProvider } from '../../../services/settings/advancedSettings'
import { getEnableGpt } from '../../../services/settings/gptSettings'
import { handleNewTranscript } from '../../../services/textProcessor'
import { enhanceWithContext } from '../../../services/textProcessor/gpt'
import { raise } from '../../../services/windowEvents'
import { countWords } from '../../../shared/text/phrases'
import { untilAborted } from '../../../utils/untilAborted'
import type { DictationRun } from './dictationRun'
import { type DictationSettings, readDictationSettings } from './dictationSettings'
import { finalizeLiveTranscript } from './finalizeLiveTranscript'
import { createHistoryCheckpoint } from './historyCheckpoint'
import { captureLocalRewrite, countLocalUsage, reportUnrecognizedSpeech, rewriteLocally } from './localDictation'
import { inspectClip, reportNoSpeech } from './noSpeech'
import { pasteText, reportLateText } from './pasteText'
import { createPipelineTiming, reportPipelineTiming } from './pipelineTiming'
import { batchSource, logRecordingEnd } from './recordingAnalytics'
import { transcribeRecording } from './transcribeRecording'
import { handleTranscriptionError } from './transcriptionErrorHandler'

/**
 * Takes a stopped dictation through transcription, text processing and the paste. It never rejects: failures are reported to
 * the user.
 */
export async function processDictation(run: DictationRun): Promise<void> {
  const { recording, signal } = run
  const { liveProvider, serviceMode } = recording
  // A clip that is skipped ends here, before a checkpoint exists and before anything is sent for
  // transcription.
  const { durationSeconds, skipReason } = await inspectClip(run)
  if (skipReason) return reportNoSpeech(run, skipReason, durationSeconds)

  // Read once and passed on, so all stages of this dictation work with the same settings.
  const settings = readDictationSettings()
  const timing = createPipelineTiming()
  const checkpoint = createHistoryCheckpoint(run)
  // Cancelled during the speech check: the recording is kept, and nothing is uploaded.
  if (signal.aborted) return checkpoint.cancel()
  run.sendStatus('transcribing', { recordingMode: recording.mode })

  try {
    // Must precede the first wait below, so that a settings change during transcription cannot
    // alter the rewrite.
    const localRewrite = captureLocalRewrite(run)
    const transcription = transcribeRecording(run, { durationSeconds, settings, timing })
    const { live, isFallback, ...raw } = await untilAborted(transcription, signal)
    checkpoint.throwIfStale()
    // A live transcript may already have the glossary applied. A batch one reports false, which
    // makes handleNewTranscript apply it.
    const transcript = live
      ? await untilAborted(finalizeLiveTranscript(live, { run, settings, timing }), signal)
      : { text: raw.text, neuralGlossaryApplied: false }
    checkpoint.throwIfStale()
    // A transcript of spaces alone counts as no speech, so nothing is pasted or counted as usage.
    if (!transcript.text.trim()) {
      if (serviceMode === 'local' && isUnrecognizedLocalSpeech(recording.snapshot)) reportUnrecognizedSpeech(run)
      else reportNoSpeech(run, 'empty-transcript', durationSeconds)
      await checkpoint.failWithoutSpeech('NO_SPEECH_DETECTED')
      return
    }
    timing.localProcessingStartedAt = performance.now()
    const finished = await handleNewTranscript(transcript.text, {
      styleMode: settings.styleMode,
      applyGlossary: !transcript.neuralGlossaryApplied,
      smartGlossary: live?.result.smartGlossary,
    })
    const rewrite = localRewrite
      ? rewriteLocally(finished, localRewrite, { run, timing, checkpoint })
      : applyOwnKeyPrompt(finished, run, settings)
    const text = await untilAborted(rewrite, signal)
    timing.localProcessingFinishedAt = performance.now()

    // The wait comes after the processing, so dictations can be processed side by side and still
    // paste in the order they were spoken.
    await untilAborted(run.pasteTurn.wait(), signal)
    checkpoint.throwIfStale()
    // A paste cannot be undone, so from here on the session has nothing to cancel.
    run.endTranscribing()
    // A late text skips the paste but is still counted and saved in the history.
    if (run.pasteLimit.allowsPaste()) await pasteText(text, timing, live)
    else reportLateText()
    run.sendStatus('completed')
    timing.completedAt = performance.now()
    if (live) reportPipelineTiming(timing, live, text)

    // The paste is done, so countLocalUsage catches its own errors. Otherwise failed totals would
    // send a delivered dictation into the error handler.
    if (serviceMode === 'local') countLocalUsage(run, text, live)
    await checkpoint.complete(text)
    if (checkpoint.isDiskFull()) run.sendStatus('disk-full')
    if (serviceMode === 'cloud') raise('cloud-usage-refresh')
    raise('usage-stats-updated')
    // With a live provider "p" the source is "p-live", or "p-live-batch-fallback" when the batch
    // transcription had to step in.
    logRecordingEnd(run, 'recording_completed', {
      audio_seconds: Math.round(durationSeconds),
      word_count: countWords(text),
      style_mode: settings.styleMode ?? 'default',
      agent_mode: settings.agentMode,
      source: liveProvider ? `${liveProvider}-live${isFallback ? '-batch-fallback' : ''}` : batchSource(run),
    })
  } catch (error) {
    // The order matters: a cancelled run may also throw, and its error must not be shown as a
    // failure. A run whose entry was taken over must leave that entry alone.
    if (signal.aborted) await checkpoint.cancel()
    else if (checkpoint.isTakenOver()) console.warn('[AUDIO_SESSION] Ignoring stale processing error', error)
    else await handleTranscriptionError(run, error, { checkpoint, durationSeconds })
  }
}

/** Only OpenAI needs a separate request: the cloud applies the prompt in its cleanup, and Gemini during transcription. */
async function applyOwnKeyPrompt(text: string, { recording }: DictationRun, { agentMode }: DictationSettings) {
  // The prompt is also skipped in agent mode and when GPT is switched off; the text then passes
  // through unchanged.
  const isOpenAi = recording.serviceMode === 'bring-your-key' && getByokProvider() === 'openai'
  if (!isOpenAi || agentMode || !getEnableGpt()) return text
  return enhanceWithContext(text, recording.serviceMode)
}
