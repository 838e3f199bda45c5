/**
 * Logs how long each phase of a dictation took. Only the fields listed here are written, so that dictated text,
 * selections and answers never reach the log.
 */
export type LiveTimingMetadata = Record<string, unknown>

/**
 * The names are split on white space, so the line breaks only group them. Without the trim, the
 * break after the opening quote would add an empty name. A new field stays out of the log until
 * its name is added here. Only names are checked and values pass through unchanged, so a field
 * belongs here only if its value can never hold what the user said or selected.
 */
const LIVE_TIMING_FIELDS = `
  runId provider stopTapAt tailMs tailReason reason activityAgeMs isFinal speechFinal hasText transcriptLength
  graceMs resolveSource sttAfterStopMs afterStopMs stopToPasteMs pasteCommandMs cleanupMs localProcessingMs
  totalProcessorMs textLength words turnCount utteranceBoundaryCount transformKind queueDepth captureStopFailed run
  applied timedOut cancelled platform startTapAt streamAcquireMs graphSetupMs workletReadyMs firstChunkAfterTapMs
  tapToMicReadyMs socketOpenMs bytesBeforeOpen relayCompletionReason relayCompletionGraceMs
  relayAudioEndToLastFinalMs warmStream warmContext micReady errorName captureFlowConfirmed captureFlowWaitMs
  stablePcmChunks stablePcmSpanMs maxPcmGapMs startMs startCueAfterTapMs startCueEarly cueBeforeMicMs
  earlyCueMedianMs earlyCueWorstMs earlyCueReason startupBufferedChunks startupBufferedAudioMs modelLoadWaitMs
  modelColdStart firstSendAfterTapMs firstPartialAfterTapMs sessionReadyAfterTapMs sessionStartMs audioSeconds
  computeRtf asrSessionStartMs llmQueueMs llmVerifyMs llmLoadMs llmPrepareMs llmFirstTokenMs llmFirstTextMs
  llmGenerationMs llmTotalMs llmPromptTokens llmMatchingPrefixTokens llmEvaluatedInputTokens llmOutputTokens
  firstWordPreserved stopTapToPasteRequestMs captureTailMs sttFinalizationMs sttFromStopTapMs transformMs
  historyWaitMs
  status errorCode closeCode region socketOpened chunksPushed chunksSent audioSecondsSent bytesDropped endFrameSent
  peakSample rmsSample messagesReceived finalTokenCount
  window durationMs blockingMs scripts
  caretContext
`
  .trim()
  .split(/\s+/)

/** Returns the allowed fields of the metadata, in the order of the list. */
export function sanitizeTimingMetadata(metadata: unknown): LiveTimingMetadata {
  // The typeof of null is 'object', so null needs its own test before its fields can be read.
  if (typeof metadata !== 'object' || metadata === null) return {}
  const fields = metadata as LiveTimingMetadata
  // Only undefined counts as absent; 0, false and null are kept. For example, { words: 0, runId:
  // 'a', text: 'hi' } becomes { runId: 'a', words: 0 }, because `text` is not listed and `runId`
  // comes first in the list.
  return Object.fromEntries(
    LIVE_TIMING_FIELDS.flatMap((name) => (fields[name] === undefined ? [] : [[name, fields[name]]])),
  )
}

/**
 * An event that is empty or missing is logged as UNKNOWN, and metadata that is no object as {}.
 */
export function logLiveTiming(event: unknown, metadata: unknown): void {
  console.info(`[LIVE_TIMING] ${event || 'UNKNOWN'} ${JSON.stringify(sanitizeTimingMetadata(metadata))}`)
}
