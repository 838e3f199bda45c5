import { countWords } from '../../../shared/text/phrases'
import { withLimit } from '../../../utils/withLimit'
import type { LiveTranscript } from './liveTranscript'
import { type PipelineTiming, span } from './pipelineTiming'

const LONGEST_PASTE_MS = 3000

/** Returns whether the text was pasted. A time-out counts as success: the paste is still running. */
export async function pasteText(text: string, timing: PipelineTiming, live?: LiveTranscript): Promise<boolean> {
  timing.pasteRequestedAt = performance.now()
  const pasted = window.desktopAPI.insertTextAndWait(`${text} `, describeForLog(text, timing, live)).catch((error) => {
    console.error('Failed to paste a dictation:', error)
    return false
  })
  return withLimit('The paste', LONGEST_PASTE_MS, pasted).catch(() => true)
}

function describeForLog(text: string, timing: PipelineTiming, live?: LiveTranscript) {
  if (!live) return { caretContext: true }
  const { sessionId, stopTapAt, resolveSource, finalAt } = live.result.metrics
  return {
    caretContext: true,
    runId: sessionId,
    provider: live.provider,
    stopTapAt,
    resolveSource,
    sttAfterStopMs: span(stopTapAt, finalAt),
    transformKind: timing.transformKind,
    localProcessingMs: span(timing.localProcessingStartedAt, timing.localProcessingFinishedAt),
    textLength: text.length,
    words: countWords(text),
  }
}
