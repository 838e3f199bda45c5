import { countWords } from '../../../shared/text/phrases'
import { withLimit } from '../../../utils/withLimit'
import type { LiveTranscript } from './liveTranscript'
import { type PipelineTiming, span } from './pipelineTiming'

const LONGEST_PASTE_MS = 3000

/** The main process notifies the user of a failure. A paste that takes longer than the limit is still running. */
export async function pasteText(text: string, timing: PipelineTiming, live?: LiveTranscript): Promise<void> {
  timing.pasteRequestedAt = performance.now()
  const pasted = window.desktopAPI.insertTextAndWait(`${text} `, describeForLog(text, timing, live))
  await withLimit('The paste', LONGEST_PASTE_MS, pasted).catch((error) =>
    console.warn('Continuing without the result of the paste:', error),
  )
}

/** Sent even if a newer dictation has started, because nothing else tells the user where the text is. */
export const reportLateText = () => window.desktopAPI.sendTranscriptionStatus('late-text')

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
