/** Builds a run's text from AssemblyAI's Turn messages, and filters out hallucinated text. */
import { normalizeText } from '../../../shared/text/phrases'
import { joinTexts, numberOrNull, textOrNull, trimmedText } from '../socketRun/messageFields'
import { sanitizeLiveTurn } from '../whisperArtifactSanitizer'

/**
 * Limits the memory for diagnostics in a long run. The text does not depend on these events.
 */
const MAX_TURN_EVENTS = 24
/**
 * Matches only when the marker is the whole text: "[ Music ]" matches, "[music] hello" does not.
 */
const SILENCE_MARKER = /^\[\s*(silence|music|música)\s*\]$/i

/**
 * The shape as received, before any checking. Fields typed unknown go through lenientNumber before
 * use.
 */
export interface TurnMessage {
  transcript?: string
  utterance?: string
  end_of_turn?: boolean
  turn_order?: unknown
  end_of_turn_confidence?: unknown
  language_code?: string
  language_confidence?: number
  words?: { text?: string; start?: unknown; end?: unknown; confidence?: unknown; word_is_final?: boolean }[]
}

export type AssemblyAiWord = ReturnType<typeof normalizeWordMetadata>[number]
type AssemblyAiTurnEvent = ReturnType<typeof describeTurn>

export interface AssemblyAiFinalizedTurn {
  turnOrder: number
  text: string
  transcript: string
  utterance: string
  endOfTurnConfidence: number | null
  words: AssemblyAiWord[]
  /** Counted from the start of the run. */
  finalizedAtMs: number
}

/** The service sends some numbers as text. */
export const lenientNumber = (value: unknown) =>
  value !== null && typeof value === 'object' ? null : numberOrNull(Number(value))

/**
 * Prefers the utterance and falls back to the transcript when the utterance is blank or just a
 * silence marker.
 */
function normalizeTurnText({ utterance, transcript }: TurnMessage): string {
  const spoken = trimmedText(utterance)
  return spoken && !SILENCE_MARKER.test(spoken) ? spoken : trimmedText(transcript)
}

/**
 * Tolerates a missing list, null entries and entries without text. The result can therefore be
 * shorter than the event's wordCount, which counts the raw list.
 */
const normalizeWordMetadata = (words: TurnMessage['words']) =>
  (Array.isArray(words) ? words : [])
    .filter((word) => word?.text)
    .map(({ text, start, end, confidence, word_is_final }) => ({
      text,
      start: lenientNumber(start),
      end: lenientNumber(end),
      confidence: lenientNumber(confidence),
      wordIsFinal: Boolean(word_is_final),
    }))

/**
 * Flattens a message into a record with null or an empty string for what is missing, so later code
 * needs no checks for undefined.
 */
const describeTurn = (message: TurnMessage) => ({
  turnOrder: lenientNumber(message.turn_order),
  endOfTurn: Boolean(message.end_of_turn),
  transcript: textOrNull(message.transcript) ?? '',
  utterance: textOrNull(message.utterance) ?? '',
  normalizedText: normalizeTurnText(message),
  languageCode: message.language_code || null,
  languageConfidence: message.language_confidence ?? null,
  wordCount: Array.isArray(message.words) ? message.words.length : 0,
  endOfTurnConfidence: lenientNumber(message.end_of_turn_confidence),
})

/**
 * Makes two versions of a sentence comparable: "Hello, world." and "hello world" become equal.
 * Letters and digits of every script are kept.
 */
const withoutPunctuation = (text: string) => normalizeText(text.toLowerCase().replace(/[^\p{L}\p{M}\p{N}_\s]/gu, ''))

export type AssemblyAiTranscript = ReturnType<typeof createAssemblyAiTranscript>

/**
 * Holds the state of one run in a closure. The caller passes each Turn message to add() in order
 * of arrival and may read the text and statistics at any moment in between.
 */
export function createAssemblyAiTranscript() {
  // The zero point for finalizedAtMs, so create the transcript when the run starts, not when the
  // first message arrives.
  const startedAt = performance.now()
  // Keyed by turn order, so a second final version of a turn replaces the first instead of
  // repeating its text.
  const finalsByOrder = new Map<number, AssemblyAiFinalizedTurn>()
  const turnEvents: AssemblyAiTurnEvent[] = []
  // The last accepted turn, partial or final. Each message overwrites it, because a newer partial
  // supersedes the older one.
  let latestText = ''
  // Code and confidence are replaced together, so they stem from the same message.
  let language = { languageCode: null as string | null, languageConfidence: null as number | null }
  let utteranceBoundaryCount = 0
  let lastWordEndMs = 0

  // Sorted by turn number, since a Map keeps the order of insertion. The spread makes a new array,
  // so sorting leaves the Map alone.
  const finalizedTurns = () => [...finalsByOrder.values()].sort((a, b) => a.turnOrder - b.turnOrder)

  /** The final turns, and then the latest text unless they already contain it. */
  function text(): string {
    const finals = joinTexts(finalizedTurns().map((turn) => turn.text))
    // After a final message the latest text is also the last final, and joining both would repeat
    // it. With the final "Hello, world." and the latest "hello world" the result is "Hello,
    // world."; a latest "and then" is appended.
    const isContained = finals !== '' && withoutPunctuation(finals).includes(withoutPunctuation(latestText))
    return isContained ? finals : joinTexts([finals, latestText])
  }

  return {
    /** Returns the verdict on the turn; a dropped turn changes no text. */
    add(message: TurnMessage) {
      const event = describeTurn(message)
      const { normalizedText, languageCode, languageConfidence, transcript, utterance, endOfTurnConfidence } = event
      // push returns the new length, so the 25th event removes the oldest. Events are recorded
      // before the verdict, which keeps dropped turns visible in the diagnostics.
      if (turnEvents.push(event) > MAX_TURN_EVENTS) turnEvents.shift()
      const words = normalizeWordMetadata(message.words)
      // Looks at the last word alone; if it has no usable end time, the earlier value stays. This
      // also happens for turns that are dropped below.
      lastWordEndMs = words.at(-1)?.end ?? lastWordEndMs

      // text() is read before latestText changes, so the sanitizer compares the turn with what was
      // there before it.
      const verdict = sanitizeLiveTurn(normalizedText, {
        previousText: text(),
        latestLanguageCode: language.languageCode,
      })
      if (verdict.drop) return { event, verdict }
      latestText = verdict.text
      if (languageCode) language = { languageCode, languageConfidence }
      // Partial messages with an utterance count as well, not just final ones.
      if (utterance.trim()) utteranceBoundaryCount++
      if (event.endOfTurn) {
        // A final without a turn number takes the number of finals so far: after turns 0 and 1 it
        // becomes 2.
        const turnOrder = event.turnOrder ?? finalsByOrder.size
        finalsByOrder.set(turnOrder, {
          turnOrder,
          text: latestText,
          transcript,
          utterance,
          endOfTurnConfidence,
          words,
          finalizedAtMs: Math.round(performance.now() - startedAt),
        })
      }
      return { event, verdict }
    },
    text,
    // State that changes is exposed through functions, because a plain property would freeze the
    // value of the moment of creation.
    lastWordEndMs: () => lastWordEndMs,
    finalizedTurns,
    language: () => language,
    // Hands out the live array, which later add() calls change. Copy it to keep a snapshot, as
    // buildLiveMetadata does with slice.
    turnEvents: () => turnEvents,
    utteranceBoundaryCount: () => utteranceBoundaryCount,
  }
}
