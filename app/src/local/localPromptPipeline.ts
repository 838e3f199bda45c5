/** The optional rewrite of a finished dictation by the on-device text model. It is never retried anywhere else. */
import { getProviderMode } from '../services/providers'
import { getDictationStyleMode } from '../services/settings/formattingSettings'
import {
  getActivePrompt,
  getEnableGpt,
  getGptPrompt,
  getLocalCleanupFilterEnabled,
  isGptPromptEdited,
} from '../services/settings/gptSettings'
import { getLocalSpeechLanguage } from '../services/settings/languageSettings'
import { createError, errorMessage } from '../shared/errors'
import type { LocalLlmTiming, LocalPromptJob } from '../shared/localLlm'
import { buildLocalPromptRequest } from '../shared/localPromptRequest'
import { changedWords, decideLocalCleanup } from './localCleanupGate'
import { restoreParagraphs } from './localParagraphs'
import { buildLocalStylePrompt } from './localStylePrompts'

function assertLocalMode(): void {
  if (getProviderMode() !== 'local') throw createError('local-prompt-mode-changed')
}

/** The instruction that applies now, or null when no text model is involved. A prompt wins over a style. */
export function captureLocalPrompt(): string | null {
  assertLocalMode()
  if (getEnableGpt()) return getActivePrompt() || getGptPrompt()
  return buildLocalStylePrompt(getDictationStyleMode(), getLocalSpeechLanguage())
}

export type LocalCleanupFilter = { language: string } | null

/** Only the unedited Default prompt may be skipped: the gate knows what that prompt would change. */
export function captureLocalCleanupFilter(): LocalCleanupFilter {
  assertLocalMode()
  const isDefaultPrompt = getEnableGpt() && !getActivePrompt() && !isGptPromptEdited()
  return isDefaultPrompt && getLocalCleanupFilterEnabled() ? { language: getLocalSpeechLanguage() } : null
}

/** `report` takes the model's output, and logs whether a text that the gate found clean was changed after all. */
export function checkLocalCleanup(
  text: string,
  filter: LocalCleanupFilter,
): { skip: boolean; report: (output: string) => void } {
  if (!filter) return { skip: false, report() {} }
  const { run, maySkip, reason, language, words } = decideLocalCleanup(text, filter)
  const skip = !run && maySkip
  console.info('[LOCAL_CLEANUP_FILTER]', JSON.stringify({ skipped: skip, wouldSkip: !run, reason, language, words }))
  return {
    skip,
    report(output) {
      if (run) return
      const result = { language, changedWords: changedWords(text, output) }
      console.info('[LOCAL_CLEANUP_FILTER] model result', JSON.stringify(result))
    },
  }
}

/** Loads the model and evaluates the instruction while the user speaks. A failure here only costs time later. */
export async function preloadLocalPrompt(): Promise<void> {
  try {
    const prompt = captureLocalPrompt()
    if (prompt) await window.desktopAPI.localLlm.preload({ prompt })
  } catch {
    // The rewrite itself reports what is wrong.
  }
}

interface LocalPromptOptions {
  /** The instruction captured earlier. By default the one that applies now. */
  prompt?: string | null
  signal?: AbortSignal
  runId?: string
  /** Called just before the request is sent. */
  onStart?: () => void
}

export interface LocalPromptResult {
  text: string
  applied: boolean
  modelId?: string
  timing?: LocalLlmTiming
}

/** Fails with the signal's reason, or with a code that starts with "local-prompt-". */
export async function applyLocalPrompt(
  text: string,
  { prompt = captureLocalPrompt(), signal, runId, onStart }: LocalPromptOptions = {},
): Promise<LocalPromptResult> {
  assertLocalMode()
  signal?.throwIfAborted()
  if (prompt === null || !text.trim()) return { text, applied: false }
  // Only to refuse an oversized request early. The main process builds its own.
  buildLocalPromptRequest(text, prompt)

  onStart?.()
  const { modelId, timing, ...answer } = await runJob({ requestId: crypto.randomUUID(), text, prompt, runId }, signal)
  signal?.throwIfAborted()
  assertLocalMode()
  const rewritten = answer.text.trim()
  if (!rewritten) throw createError('local-prompt-empty-result')
  console.info('[LOCAL_LLM_TIMING]', timing)
  return { text: restoreParagraphs(text, rewritten), applied: true, modelId, timing }
}

async function runJob(job: LocalPromptJob, signal?: AbortSignal) {
  signal?.throwIfAborted()
  const { localLlm } = window.desktopAPI
  const cancel = () => localLlm.cancelPrompt(job.requestId).catch(() => {})
  signal?.addEventListener('abort', cancel)
  try {
    return await localLlm.applyPrompt(job)
  } catch (error) {
    signal?.throwIfAborted()
    throw createError(codeInMessage(errorMessage(error)))
  } finally {
    signal?.removeEventListener('abort', cancel)
  }
}

/** The text model service's own codes, in order of precedence. */
const SERVICE_CODES = ['model-missing', 'model-checksum', 'selection-too-long', 'cancelled']

/** Only the message of an error crosses the bridge, and Electron wraps it in words of its own. */
function codeInMessage(message: string): string {
  const serviceCode = SERVICE_CODES.find((code) => message.includes(code))
  if (serviceCode) return `local-prompt-${serviceCode}`
  return /local-prompt-[a-z-]+/.exec(message)?.[0] ?? 'local-prompt-failed'
}
