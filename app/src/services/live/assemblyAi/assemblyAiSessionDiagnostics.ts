/** Statistics of a finished run, for the decisions about cleanup and re-checking, and a report for the developer's console. */
import type { LiveMetadata } from '../../../shared/liveTranscription'
import type { SocketMetrics } from '../socketRun/socketRun'
import type { AssemblyAiTranscript, AssemblyAiWord } from './assemblyAiTranscript'

/**
 * The comparison is strict, so a word at exactly 0.72 does not count as low.
 */
const LOW_CONFIDENCE = 0.72
const RECENT_TURN_EVENTS = 12

/**
 * An empty list would give 0 / 0, which is NaN. Callers must check the length first, as both uses
 * below do.
 */
const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length

/**
 * Measures the silence between neighbouring words of one turn. With words at 100–400, 380–700 and
 * 1200–1500 ms the gaps are 0 and 500: the overlap of 20 ms is clamped to 0 instead of going
 * negative.
 */
const gapsBetween = (words: AssemblyAiWord[]) =>
  words.flatMap(({ start }, index) => {
    // The first word has no predecessor. Like a word with a missing time, it yields no entry at
    // all, because a 0 would pull the average down.
    const previousEnd = words[index - 1]?.end ?? null
    return start === null || previousEnd === null ? [] : [Math.max(start - previousEnd, 0)]
  })

export function buildLiveMetadata(transcript: AssemblyAiTranscript) {
  const turns = transcript.finalizedTurns()
  const words = turns.flatMap((turn) => turn.words)
  // Words without a confidence drop out here, so the average covers the scored words alone, while
  // wordMetadataCount covers all of them.
  const confidences = words.flatMap(({ confidence }) => confidence ?? [])
  // The pause between two turns does not count as a gap.
  const gaps = turns.flatMap((turn) => gapsBetween(turn.words))
  // A gap of 600 ms counts in both pause totals. Without gaps the figures are 0, but without
  // scored words avgConfidence is null, so that "unknown" cannot be taken for "very low".
  const statistics = {
    provider: 'assemblyai',
    turnCount: turns.length,
    utteranceBoundaryCount: transcript.utteranceBoundaryCount(),
    wordMetadataCount: words.length,
    maxInterWordGapMs: Math.max(0, ...gaps),
    avgInterWordGapMs: gaps.length > 0 ? Math.round(mean(gaps)) : 0,
    pauseCountOver350Ms: gaps.filter((gap) => gap >= 350).length,
    pauseCountOver500Ms: gaps.filter((gap) => gap >= 500).length,
    lowConfidenceWordCount: confidences.filter((confidence) => confidence < LOW_CONFIDENCE).length,
    avgConfidence: confidences.length > 0 ? Math.round(mean(confidences) * 1000) / 1000 : null,
  } satisfies LiveMetadata
  // The word lists are reduced to their counts, but the turns and events in this result still
  // contain the dictated text.
  return {
    ...statistics,
    turns: turns.map(({ words, finalizedAtMs: _, ...turn }) => ({ ...turn, wordCount: words.length })),
    recentTurnEvents: transcript.turnEvents().slice(-RECENT_TURN_EVENTS),
  }
}

/** Counts, lengths and times only, never the dictated text. */
export function logSessionDiagnostics(metrics: SocketMetrics, transcript: AssemblyAiTranscript): void {
  const turns = transcript.finalizedTurns()
  // A step that was never reached stays null, which keeps it apart from one reached after 0 ms.
  const sinceStart = (time: number | null) => (time === null ? null : time - metrics.sessionStartedAt)

  console.log('%c◆  SESSION DIAGNOSTICS', 'font-weight: bold')
  console.log('[AA-LIVE renderer] timing', {
    wsOpenedMs: sinceStart(metrics.wsOpenedAt),
    firstChunkMs: sinceStart(metrics.firstAudioChunkAt),
    firstPartialMs: sinceStart(metrics.firstPartialAt),
    audioEndMs: sinceStart(metrics.audioEndAt),
    totalMs: sinceStart(metrics.finalAt),
    resolveSource: metrics.resolveSource,
    turns: turns.length,
  })
  // These times count from the creation of the transcript, whereas the timings above count from
  // metrics.sessionStartedAt.
  console.table(
    turns.map(({ turnOrder, finalizedAtMs, words, text }) => ({
      '#': turnOrder,
      'at ms': finalizedAtMs,
      words: words.length,
      'text length': text.length,
    })),
  )
  console.log('[AA-LIVE renderer] all turn events (partial + final):')
  // The transcript keeps a limited number of recent events, so "#" is the position among those
  // kept, not within the whole run.
  console.table(
    transcript.turnEvents().map(({ endOfTurn, wordCount, normalizedText }, index) => ({
      '#': index,
      final: endOfTurn ? '✓' : '·',
      words: wordCount,
      'text length': normalizedText.length,
    })),
  )
  console.log('%c■  VUDEDIR SESSION END', 'font-weight: bold')
}
