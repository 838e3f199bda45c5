/** Sends a transcribed question to the model, then pastes its rewrite over the selection or shows its answer. */
import { askErrorCode, questionReport } from '../../../services/ask/askErrors'
import { describeContext, fetchContextPayload, reportContextStatus, showAnswer } from '../../../services/ask/askSession'
import { applyContextPrompt, isSelectionTooLong } from '../../../services/ask/promptReplay'
import { failureReason } from '../../../services/failureKind'
import { handleNewTranscript } from '../../../services/textProcessor'
import { raise } from '../../../services/windowEvents'
import { estimateTokensFromText } from '../../../shared/contextSession'
import { countWords } from '../../../shared/text/phrases'
import { untilAborted } from '../../../utils/untilAborted'
import type { DictationRun } from './dictationRun'
import type { HistoryCheckpoint } from './historyCheckpoint'
import { reportLateText } from './pasteText'

/**
 * A run tied to a history entry. The checkpoint saves progress there, and its `throwIfStale` is
 * called after waits to stop an outdated run.
 */
export interface PromptRun extends DictationRun {
  checkpoint: HistoryCheckpoint
}

/** Reports its own failures. It throws only when the run has become stale. */
export async function applySpokenPromptToSelection(run: PromptRun, prompt: string): Promise<void> {
  const { selectedText = '' } = run.recording
  // A selection of nothing but whitespace counts as none; any other keeps its surrounding spaces.
  const selection = selectedText.trim() ? selectedText : ''
  // With the question in the entry, a retry need not transcribe it again.
  await run.checkpoint.update({ contextAction: { prompt, selection } })
  run.checkpoint.throwIfStale()
  try {
    await (isSelectionTooLong(selection) ? refuseLongSelection(run) : ask(run, prompt, selection))
  } catch (error) {
    // Comes first, so that an outdated run leaves by throwing instead of reporting a failure.
    run.checkpoint.throwIfStale()
    await reportFailure(run, error)
  }
  // Also follows a refused selection or a reported failure, not just a success.
  run.sendStatus('completed')
}

/**
 * Fetches the context, sends it with the question, then branches on the returned action:
 * `replace_selection` goes to `replaceSelection`, and anything else is shown as an answer. Errors
 * are left to the caller, which reports them.
 */
async function ask(run: PromptRun, prompt: string, selection: string): Promise<void> {
  const { recording, logAnalyticsEvent } = run
  const payload = await fetchContextPayload(recording.runId)
  run.checkpoint.throwIfStale()
  // Shared by the events below so that they describe the same question. The estimate covers
  // context and selection: 300 tokens and 50 give 350. The question itself is not counted.
  const properties = {
    ...describeContext(payload),
    has_selection: selection !== '',
    context_token_estimate: payload.tokenEstimate + estimateTokensFromText(selection),
    session_age_ms: payload.sessionAgeMs,
  }
  logAnalyticsEvent('context_ask_invoked', properties)
  if (properties.is_followup) logAnalyticsEvent('context_followup', properties)

  run.sendStatus('prompt-applying')
  reportContextStatus({ phase: 'thinking', question: prompt })
  const request = applyContextPrompt({ ...payload, promptText: prompt, selectedText: selection })
  const { action, content } = await untilAborted(request, run.signal)
  // The run may have become outdated while the model worked; its answer must then be neither
  // pasted nor shown.
  run.checkpoint.throwIfStale()

  if (action === 'replace_selection') {
    await replaceSelection(run, prompt, selection, content)
    logAnalyticsEvent('context_transform_completed', { ...properties, action_type: action })
    return
  }
  // Nothing is pasted on this path, so the turn is given up before the answer is shown instead of
  // being held meanwhile.
  run.pasteTurn.release()
  run.endTranscribing()
  const { contextAdded, snapshot } = await showAnswer(
    { question: prompt, answer: content, selection },
    { timestamp: run.checkpoint.timestamp, namespace: recording.storageNamespace },
    payload.insertionTargetId,
  )
  // Takes the item count from the snapshot returned with the answer, not from the payload fetched
  // before the question.
  const withItems = { ...properties, context_item_count: snapshot.itemCount }
  if (contextAdded) logAnalyticsEvent('context_item_added', withItems)
  logAnalyticsEvent('context_answer_shown', { ...withItems, action_type: action })
}

/**
 * Processes the rewrite before waiting for the paste turn, then checks for staleness one last
 * time. The order matters: after `endTranscribing` the function goes straight on to paste and
 * save.
 */
async function replaceSelection(run: PromptRun, prompt: string, selection: string, rewrite: string): Promise<void> {
  const result = await handleNewTranscript(rewrite, { styleMode: 'formal' })
  await untilAborted(run.pasteTurn.wait(), run.signal)
  run.checkpoint.throwIfStale()

  // A paste cannot be undone, so from here on the session has nothing to cancel.
  run.endTranscribing()
  if (run.pasteLimit.allowsPaste()) window.desktopAPI.insertText(result)
  else reportLateText()
  // Runs whether or not the text was pasted, so a result that came too late for pasting is still
  // kept in the history entry.
  await run.checkpoint.update({
    text: `Prompt: ${prompt}\n\nSource text: ${selection}\n\nResult: ${result}`,
    contextAction: { prompt, selection, result, action: 'replace_selection' },
    status: 'completed',
    updatedAt: Date.now(),
  })
  raise('cloud-usage-refresh')
  run.logAnalyticsEvent('ai_action_completed', {
    source: 'desktop',
    prompt_tokens: estimateTokensFromText(prompt),
    clipboard_tokens: estimateTokensFromText(selection),
    word_count: countWords(result),
  })
}

/**
 * Takes the place of `ask`, so no context is fetched and no request reaches the model. The entry
 * is marked as failed with the same code that is sent as the status.
 */
async function refuseLongSelection(run: PromptRun): Promise<void> {
  reportContextStatus({ phase: 'error', code: 'selectionTooLong' })
  run.sendStatus('clipboard-too-long')
  await run.checkpoint.fail('clipboard-too-long')
}

/**
 * Turns one error into three forms: a code for the context status, a report for the run's status
 * and a reason saved in the history entry.
 */
async function reportFailure(run: PromptRun, error: unknown): Promise<void> {
  console.error('Error applying context prompt:', error)
  reportContextStatus({ phase: 'error', code: askErrorCode(error) })
  run.sendStatus(...questionReport(error))
  await run.checkpoint.fail(failureReason(error))
}
