/** Steps that apply only to dictations in Local mode. */
import { recordLocalDictationUsage } from '../../../local/localDictationUsage'
import { readLocalSpeechLanguage } from '../../../local/localLanguage'
import {
  applyLocalPrompt,
  captureLocalCleanupFilter,
  captureLocalPrompt,
  checkLocalCleanup,
  type LocalCleanupFilter,
} from '../../../local/localPromptPipeline'
import { errorCode } from '../../../shared/errors'
import type { DictationRun } from './dictationRun'
import type { HistoryCheckpoint } from './historyCheckpoint'
import type { LiveTranscript } from './liveTranscript'
import type { PipelineTiming } from './pipelineTiming'

interface LocalRewrite {
  prompt: string
  filter: LocalCleanupFilter
}

/** Read once, at the stop: a later change of the settings does not affect this dictation. */
export function captureLocalRewrite({ recording }: DictationRun): LocalRewrite | undefined {
  const prompt = recording.serviceMode === 'local' && captureLocalPrompt()
  return prompt ? { prompt, filter: captureLocalCleanupFilter() } : undefined
}

/** The model or the service mode was changed, or the worker stopped: the text is then only kept in the history. */
const INTERRUPTIONS = ['local-prompt-cancelled', 'local-prompt-mode-changed']

/** Returns the text to paste. When the model fails, that is the text as spoken, and the user is told. */
export async function rewriteLocally(
  text: string,
  { prompt, filter }: LocalRewrite,
  { run, timing, checkpoint }: { run: DictationRun; timing: PipelineTiming; checkpoint: HistoryCheckpoint },
): Promise<string> {
  const check = checkLocalCleanup(text, filter)
  if (check.skip) return text

  timing.historyReadyStartedAt = performance.now()
  await checkpoint.keepText(text)
  timing.historyReadyAt = performance.now()
  if (checkpoint.isTakenOver()) return text

  const onStart = () => {
    timing.transformStartedAt = performance.now()
    run.sendStatus('prompt-applying')
  }
  try {
    const result = await applyLocalPrompt(text, { prompt, signal: run.signal, runId: run.recording.runId, onStart })
    check.report(result.text)
    timing.transformFinishedAt = performance.now()
    timing.transformKind = 'local-prompt'
    timing.transformModel = result.modelId
    timing.localPromptTiming = result.timing
    timing.firstWordPreserved = getFirstWord(text) === getFirstWord(result.text)
    return result.text
  } catch (error) {
    const code = errorCode(error) ?? ''
    if (run.signal.aborted || INTERRUPTIONS.includes(code)) throw error
    console.warn('[LocalPrompt] pasted without rewriting', { code })
    run.sendStatus(
      code === 'local-prompt-model-missing' ? 'local-pasted-without-rewrite' : 'local-pasted-rewrite-failed',
    )
    return text
  }
}

const getFirstWord = (text: string) => /[\p{L}\p{N}]+/u.exec(text)?.[0].toLocaleLowerCase() ?? ''

/** The recogniser gives no text for speech in a language other than the chosen one. */
export function reportUnrecognizedSpeech(run: DictationRun): void {
  run.endTranscribing()
  run.sendStatus('local-speech-unrecognized', { language: readLocalSpeechLanguage() })
  run.sendStatus('completed')
}

export function countLocalUsage({ recording }: DictationRun, text: string, live?: LiveTranscript): void {
  const audioSeconds = live?.result.metrics.audioSeconds ?? (recording.snapshot.recording_duration_ms ?? 0) / 1000
  try {
    recordLocalDictationUsage({ namespace: recording.storageNamespace, text, audioSeconds })
  } catch (error) {
    console.warn('[Local usage] Could not save dictation totals.', error)
  }
}
