/*
 * Turns a recorded spoken question into text and hands that text on together with the run. The
 * clip is inspected first, so a skipped one ends before a history checkpoint exists. Otherwise one
 * checkpoint is shared by the transcription, the question step and the error handling, and it
 * tells at the end whether this run may still report anything.
 */
import { reportContextStatus } from '../../../services/ask/askSession'
import { untilAborted } from '../../../utils/untilAborted'
import { applySpokenPromptToSelection, type PromptRun } from './applySpokenPrompt'
import type { DictationRun } from './dictationRun'
import { readDictationSettings } from './dictationSettings'
import { createHistoryCheckpoint, type HistoryCheckpoint } from './historyCheckpoint'
import { inspectClip, reportNoSpeech } from './noSpeech'
import { createPipelineTiming } from './pipelineTiming'
import { transcribeRecording } from './transcribeRecording'
import { handleTranscriptionError } from './transcriptionErrorHandler'

const logTiming = (event: string, fields: object) =>
  window.desktopAPI.logLiveTiming(event, { provider: 'batch', ...fields })

/**
 * Transcribes a spoken question, then shows the answer or pastes the rewritten selection. It never rejects: failures are
 * reported to the user.
 */
export async function processPrompt(run: DictationRun): Promise<void> {
  const { recording } = run
  // Without a selection nothing can be pasted, so later dictations need not wait.
  if (!recording.selectedText?.trim()) run.pasteTurn.release()
  logTiming('CONTEXT_AUDIO_PROCESSING_STARTED', { audioBytes: recording.audioBlob?.size })

  let checkpoint: HistoryCheckpoint | undefined
  try {
    const { durationSeconds, skipReason } = await inspectClip(run)
    if (skipReason) return handleNoPromptDetected(run, skipReason, durationSeconds)
    checkpoint = createHistoryCheckpoint(run)
    await transcribeAndAsk({ ...run, checkpoint }, durationSeconds)
  } finally {
    // A retry that took over the entry reports its own status.
    if (!checkpoint?.isTakenOver()) reportContextStatus({ phase: 'idle' })
  }
}

async function transcribeAndAsk(run: PromptRun, durationSeconds: number): Promise<void> {
  const { checkpoint, signal } = run
  try {
    checkpoint.throwIfStale()
    run.sendStatus('transcribing', { recordingMode: 'prompt' })
    // Agent mode is switched off for a question, whatever the stored settings say.
    const settings = { ...readDictationSettings(), agentMode: false }
    const transcription = transcribeRecording(run, { durationSeconds, settings, timing: createPipelineTiming() })
    const question = (await untilAborted(transcription, signal)).text.trim()
    // Checked a second time because the entry may have been cancelled or taken over during the
    // wait; without it an outdated question would still be asked.
    checkpoint.throwIfStale()
    logTiming('CONTEXT_TRANSCRIPTION_COMPLETED', { textLength: question.length })

    if (question) await applySpokenPromptToSelection(run, question)
    else {
      handleNoPromptDetected(run, 'empty-transcript', durationSeconds)
      await checkpoint.failWithoutSpeech('TRANSCRIPTION_EMPTY')
    }
  } catch (error) {
    // An abort or a takeover is no failure to tell the user about, so both skip the error handler
    // and only cancel the checkpoint.
    if (!signal.aborted && !checkpoint.isTakenOver()) {
      await handleTranscriptionError(run, error, { checkpoint, durationSeconds })
      return
    }
    logTiming('CONTEXT_RESULT_DISCARDED', { reason: 'superseded' })
    await checkpoint.cancel()
  }
}

function handleNoPromptDetected(run: DictationRun, errorCode: string, durationSeconds: number): void {
  reportContextStatus({ phase: 'error', code: 'noSpeech' })
  reportNoSpeech(run, errorCode, durationSeconds)
}
