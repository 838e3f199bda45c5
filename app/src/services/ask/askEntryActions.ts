/** Questions without a recording: a reopened or retried history entry, or a typed follow-up. */
import { collectLocalConversationTurns, getEntryConversationTurns, isLocalAskEntry } from '../../shared/askHistory'
import { createError, errorReason } from '../../shared/errors'
import { type AskTurn, type HistoryEntry, recordingOf } from '../../shared/historyEntry'
import { untilAborted } from '../../utils/untilAborted'
import { logAnalyticsEvent } from '../analytics'
import { getBlobDurationSeconds } from '../audio/recordingDuration'
import { failureReason } from '../failureKind'
import { getProviderMode } from '../providers'
import { loadRecording } from '../recordings'
import { getDictationStyleMode } from '../settings/formattingSettings'
import {
  addTranscriptionToHistory,
  cancelTranscriptionHistoryEntry,
  findHistoryEntry,
  getTranscriptionHistory,
  updateTranscriptionHistoryEntry,
} from '../settings/historySettings'
import { getStorageNamespace } from '../settings/storageNamespace'
import { isLatestRecording } from '../transcriptRegenerator'
import { beginCancellableRegeneration, isRegenerationCancelled } from '../transcriptRegenerator/cancellation'
import { markRegenerationTakeover } from '../transcriptRegenerator/takeover'
import { transcribeAudio } from '../whisperClient'
import { askErrorCode, questionReport } from './askErrors'
import { type AskEntry, describeContext, fetchContextPayload, reportContextStatus, showAnswer } from './askSession'
import { applyContextPrompt } from './promptReplay'

/**
 * On failure, error holds a code or reason, as these functions report failed requests by result
 * rather than by throwing. A typed follow-up succeeds without a mode.
 */
export type AskActionResult = { success: true; mode?: 'reopened' | 'retried' } | { success: false; error: string }

/**
 * Timestamps of the entries being reopened or retried. A second call for the same entry is
 * refused, while different entries may run side by side.
 */
const runningEntries = new Set<number>()
/**
 * Typed follow-ups have no entry to key on before they start, so a single flag allows one at a
 * time.
 */
let isFollowUpRunning = false

/** Reopens a finished conversation, and asks an unfinished question again. */
export async function regenerateContextEntry(timestamp: number): Promise<AskActionResult> {
  // Nothing is awaited between this test and the add below, so two quick clicks cannot both get
  // through.
  if (runningEntries.has(timestamp)) return { success: false, error: 'ALREADY_RUNNING' }
  const entry = findHistoryEntry(timestamp)
  if (!entry) return { success: false, error: 'ENTRY_NOT_FOUND' }
  if (isLocalAskEntry(entry)) return reopenLocalConversation(entry)

  runningEntries.add(timestamp)
  try {
    // A missing status counts as completed. An entry with status "failed" yields false here and is
    // asked again, even if it has saved turns.
    const turns = (entry.status ?? 'completed') === 'completed' && getEntryConversationTurns(entry)
    // The await matters: without it, finally would free the entry while the request is still
    // running.
    return await (turns ? reopenContextConversation(entry, turns) : retryContextAction(entry))
  } finally {
    runningEntries.delete(timestamp)
  }
}

async function reopenLocalConversation(entry: HistoryEntry): Promise<AskActionResult> {
  // What was asked on the device must not become the context of a cloud request.
  if (getProviderMode() !== 'local') return { success: false, error: 'LOCAL_MODE_REQUIRED' }
  const sessionId = entry.contextConversation?.sessionId
  const turns = collectLocalConversationTurns(getTranscriptionHistory(), entry)
  // Without a session id nothing is sent to the desktop side, and the result is the same
  // ENTRY_NOT_FOUND as when it cannot show the conversation.
  const isShown =
    sessionId && (await window.desktopAPI.localActions.reopen({ namespace: getStorageNamespace(), sessionId, turns }))
  return isShown ? { success: true, mode: 'reopened' } : { success: false, error: 'ENTRY_NOT_FOUND' }
}

async function reopenContextConversation(entry: HistoryEntry, turns: AskTurn[]): Promise<AskActionResult> {
  if (getProviderMode() === 'local') return { success: false, error: 'CLOUD_MODE_REQUIRED' }
  // Read before the await, so that the update below names the account that was current at the
  // start, even if the user switches meanwhile.
  const namespace = getStorageNamespace()
  const savedId = entry.contextConversation?.sessionId ?? null
  const { sessionId } = await window.desktopAPI.contextSession.reopen({
    sessionId: savedId,
    turns,
    historyEntryTimestamp: entry.timestamp,
  })
  // The session may come back under another id. With a saved id of null and a returned "a", the
  // entry stores "a" along with its turns, and the next reopen asks for "a". An unchanged id needs
  // no write.
  if (sessionId && sessionId !== savedId) {
    updateTranscriptionHistoryEntry(entry.timestamp, { contextConversation: { sessionId, turns } }, namespace)
  }
  void logAnalyticsEvent('context_ask_invoked', {
    source: 'desktop',
    has_selection: turns.some(({ selection }) => selection),
    conversation_turn_count: turns.length,
    is_followup: false,
    restored_session: true,
  })
  return { success: true, mode: 'reopened' }
}

/** A retry never pastes: the selection is long gone, so even a rewrite is shown as an answer. */
function retryContextAction(entry: HistoryEntry): Promise<AskActionResult> {
  const { timestamp } = entry
  const { prompt, selection = '' } = entry.contextAction ?? {}
  const now = Date.now()
  markRegenerationTakeover(timestamp)
  // The entry leaves this state in one of three ways: showAnswer marks it completed, while
  // runRequest marks it failed or cancelled.
  updateTranscriptionHistoryEntry(timestamp, {
    status: 'regenerating',
    error: null,
    updatedAt: now,
    regenerationStartedAt: now,
  })
  return runRequest(timestamp, '[CONTEXT_REGENERATE] Retry failed:', async (run) => {
    const isOlder = !isLatestRecording(timestamp)
    window.desktopAPI.sendTranscriptionStatus('transcribing', { recordingMode: 'prompt', isOlder })
    // Only an entry without a saved question needs its recording, for example when the first
    // transcription failed.
    const question = prompt || (await transcribeContextEntryAudio(entry, run.signal))
    // Saved before the question is asked. If the answer then fails, the next retry finds the
    // prompt and skips the transcription.
    updateTranscriptionHistoryEntry(timestamp, { contextAction: { prompt: question, selection } }, run.namespace)
    const { action } = await answerQuestion(question, selection, run)
    void logAnalyticsEvent('context_answer_shown', {
      source: 'desktop',
      has_selection: selection !== '',
      action_type: action,
      is_followup: false,
      restored_session: true,
    })
    return { success: true, mode: 'retried' }
  })
}

async function transcribeContextEntryAudio(entry: HistoryEntry, signal: AbortSignal): Promise<string> {
  const recording = await loadRecording(recordingOf(entry))
  const durationSeconds = await getBlobDurationSeconds(recording)
  // Loading and measuring do not receive the signal, so a cancel during either takes effect here,
  // before any transcription starts.
  signal.throwIfAborted()
  const options = { durationSeconds, agentMode: false, rawPrompt: true, styleMode: getDictationStyleMode() }
  const text = await untilAborted(transcribeAudio(recording, options), signal)
  // Thrown before the question is saved, so the entry ends as failed and a later retry transcribes
  // the recording again.
  if (!text.trim()) throw createError('TRANSCRIPTION_EMPTY')
  return text.trim()
}

export async function submitTypedFollowUp(text: string): Promise<AskActionResult> {
  const question = text.trim()
  if (!question) return { success: false, error: 'EMPTY' }
  if (isFollowUpRunning) return { success: false, error: 'ALREADY_RUNNING' }

  const timestamp = Date.now()
  // Added before the request with the question already in it, so that a failed follow-up can be
  // retried from the history without a recording. The text stays empty until showAnswer writes the
  // turn.
  addTranscriptionToHistory({
    timestamp,
    text: '',
    audioTimestamp: null,
    status: 'pending',
    error: null,
    kind: 'context_action',
    contextAction: { prompt: question, selection: '' },
  })
  // Set only once the entry is added: if adding throws, the flag is still false and the next
  // question is not blocked.
  isFollowUpRunning = true
  try {
    return await runRequest(timestamp, '[TYPED_FOLLOWUP] Failed:', async (run) => {
      const { action, payload } = await answerQuestion(question, '', run)
      const properties = { ...describeContext(payload), has_selection: false, input_method: 'typed' }
      void logAnalyticsEvent('context_ask_invoked', properties)
      // is_followup needs an active session with at least one earlier message, so a question typed
      // into a fresh session counts as invoked but not as a follow-up.
      if (properties.is_followup) void logAnalyticsEvent('context_followup', properties)
      void logAnalyticsEvent('context_answer_shown', { ...properties, action_type: action })
      return { success: true }
    })
  } finally {
    isFollowUpRunning = false
  }
}

interface RequestRun extends AskEntry {
  /** Aborted by the user's cancel and by an account switch. */
  signal: AbortSignal
}

/** Settles the entry and resets the floating button and the Ask window, whatever the outcome. */
async function runRequest(
  timestamp: number,
  failureLog: string,
  request: (run: RequestRun) => Promise<AskActionResult>,
): Promise<AskActionResult> {
  // Kept for the whole run, so that the outcome is written to the account that asked, also after a
  // switch.
  const namespace = getStorageNamespace()
  const { signal, end } = beginCancellableRegeneration(timestamp)
  try {
    return await request({ timestamp, namespace, signal })
  } catch (thrown) {
    // Once aborted, the signal's reason decides, because the interrupted step may throw an error
    // that says nothing about the cancel. An abort for a reason other than a cancel is reported as
    // a failure.
    const error = signal.aborted ? signal.reason : thrown
    if (isRegenerationCancelled(error)) {
      cancelTranscriptionHistoryEntry(timestamp, namespace)
      reportContextStatus({ phase: 'idle' })
    } else {
      console.error(failureLog, error)
      updateTranscriptionHistoryEntry(timestamp, { status: 'failed', error: failureReason(error) }, namespace)
      window.desktopAPI.sendTranscriptionStatus(...questionReport(error))
      reportContextStatus({ phase: 'error', code: askErrorCode(error), forceShow: true })
    }
    return { success: false, error: errorReason(error) }
  } finally {
    end()
    // Sent on success, cancel and failure alike. After a failure it follows the error report
    // above.
    window.desktopAPI.sendTranscriptionStatus('completed')
  }
}

async function answerQuestion(question: string, selection: string, run: RequestRun) {
  window.desktopAPI.sendTranscriptionStatus('prompt-applying')
  reportContextStatus({ phase: 'thinking', question, forceShow: true })
  const payload = await untilAborted(fetchContextPayload(), run.signal)
  // The spread comes first, so the question and selection given here win over fields of the same
  // name in the payload.
  const request = applyContextPrompt({ ...payload, promptText: question, selectedText: selection })
  const { action, content } = await untilAborted(request, run.signal)
  // Not tied to the signal: once the answer is here, a cancel no longer discards it. It is awaited
  // so that the history is written before success is reported.
  await showAnswer({ question, answer: content, selection }, run)
  return { action, payload }
}
