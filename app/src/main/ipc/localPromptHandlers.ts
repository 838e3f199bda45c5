/** Channels through which the main page has a finished Local dictation rewritten on the device. */
import { createError } from '../../shared/errors'
import type { LocalLlmRequest, LocalPromptAnswer } from '../../shared/localLlm'
import { buildLocalPromptRequest, MAX_LOCAL_PROMPT_CHARS } from '../../shared/localPromptRequest'
import { getActiveLocalLlmId } from '../localLlm/localLlmPreferences'
import { isLogId, preloadLocalLlm, runLocalLlm } from '../localLlm/localLlmService'
import { isLocalNetworkLockEnabled } from '../localMode/localNetworkLock'
import { answer } from '../messaging/channels'
import { createPageJobs } from '../messaging/pageJobs'

/**
 * Counts requests that are waiting as well as the one being answered; with eight registered, the
 * ninth is refused as busy.
 */
const MAX_RUNNING_REQUESTS = 8

export function setupLocalPromptHandlers(): void {
  // Holds a request from its acceptance until it settles. The cancel channel and the end of a page
  // both abort through this map.
  const running = new Map<string, AbortController>()
  // An id that is unknown or already finished has no controller, so cancelling it does nothing.
  const cancel = (requestId: string) => running.get(requestId)?.abort()
  const pageJobs = createPageJobs(cancel)

  answer('local-llm:apply-prompt', async ({ sender }, job) => {
    assertLocalMode()
    // Ids must be unique among the running requests: a duplicate would overwrite the first
    // controller, and the first request could no longer be cancelled.
    if (!isLogId(job?.requestId) || running.has(job.requestId)) throw new Error('Invalid prompt request')
    if (running.size >= MAX_RUNNING_REQUESTS) throw createError('local-prompt-busy')
    const { requestId } = job
    // Built before the request is registered, so a text or prompt that is refused here takes up no
    // place.
    const request = buildLocalPromptRequest(job.text, job.prompt)
    const controller = new AbortController()
    running.set(requestId, controller)
    pageJobs.add(requestId, sender)
    try {
      // The await matters: without it the cleanup below would run at once, and the request could
      // not be cancelled while the model works. Without a run id of its own, the job runs under
      // its request id.
      return await rewrite(request, controller.signal, job.runId || requestId)
    } finally {
      running.delete(requestId)
      pageJobs.delete(requestId)
    }
  })

  answer('local-llm:cancel-prompt', (_event, requestId) => cancel(requestId))

  answer('local-llm:preload', (_event, warmUp) => {
    if (!isLocalNetworkLockEnabled()) return false
    const prompt = warmUp?.prompt
    // A prompt that is missing, not a string or too long becomes null; the model is still loaded,
    // just not primed with an instruction.
    return preloadLocalLlm(typeof prompt === 'string' && prompt.length <= MAX_LOCAL_PROMPT_CHARS ? prompt : null)
  })
}

function assertLocalMode(): void {
  if (!isLocalNetworkLockEnabled()) throw createError('local-prompt-mode-changed')
}

/** An answer that arrives after the mode or the model has changed is refused. */
async function rewrite(request: LocalLlmRequest, signal: AbortSignal, runId: string): Promise<LocalPromptAnswer> {
  // Remembered before the wait, so that a switch to another model in the meantime can be noticed
  // afterwards.
  const modelId = getActiveLocalLlmId()
  const { text, truncated, timing } = await runLocalLlm(request, null, modelId, { scope: 'dictation', signal, runId })
  // Checked again because the mode can change while the model works. This and the model check come
  // first, so a stale answer is reported as such even if it is also cut or blank.
  assertLocalMode()
  if (getActiveLocalLlmId() !== modelId) throw createError('cancelled')
  if (truncated) throw createError('local-prompt-truncated')
  if (!text.trim()) throw createError('local-prompt-empty-result')
  return { text: text.trim(), modelId, timing }
}
