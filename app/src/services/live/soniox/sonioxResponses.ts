/** Parses Soniox's messages. Tokens include their own spacing, so they are joined without a separator. */
import type { LiveMetadata } from '../../../shared/liveTranscription'
import { createLanguageCount } from '../socketRun/languageCount'
import { numberOrNull, textOrNull } from '../socketRun/messageFields'
import { locateSegments, type Utterance } from '../socketRun/segments'

/** Marks the end of an utterance. */
const ENDPOINT_TOKEN = '<end>'
/**
 * Exclusive: a word with exactly this confidence is not counted as low.
 */
const LOW_CONFIDENCE = 0.55

/**
 * Every field is optional because the object comes from parsed JSON; the functions below check a
 * value before they rely on it.
 */
export interface SonioxToken {
  text?: string
  is_final?: boolean
  language?: string
  start_ms?: number
  end_ms?: number
  confidence?: number
}

export interface SonioxMessage {
  tokens?: SonioxToken[]
  final_audio_proc_ms?: number
  total_audio_proc_ms?: number
  finished?: boolean
  error_type?: string
  /** The equivalent HTTP status. Older responses contain nothing else. */
  error_code?: number
  error_message?: string
  message?: string
  request_id?: string
}

const isEndpoint = (token: SonioxToken) => token.text === ENDPOINT_TOKEN
const visibleTokenText = (token: SonioxToken) =>
  typeof token.text === 'string' && !isEndpoint(token) ? token.text : ''

/**
 * Letters and digits of any script count. Spaces, punctuation and endpoints do not, so they affect
 * neither the word counts nor the choice of language.
 */
const isSpoken = (token: SonioxToken) => /[\p{L}\p{N}]/u.test(visibleTokenText(token))

const visibleText = (tokens: SonioxToken[]) => tokens.map(visibleTokenText).join('')

/**
 * Accepts incomplete messages: `tokens` that is no array becomes an empty list, and null entries
 * are dropped. `finalTokens` keeps its endpoints, which later separate the utterances, while both
 * texts leave them out.
 */
export function parseSonioxResponse(message: SonioxMessage = {}) {
  const tokens = Array.isArray(message.tokens) ? message.tokens.filter(Boolean) : []
  const finalTokens = tokens.filter((token) => token.is_final === true)
  // The type comes first. An empty one with code 503 gives '503'; with neither, the error is null.
  const { error_type, error_code } = message
  return {
    finalTokens,
    finalText: visibleText(finalTokens),
    /** Provisional text, which each message replaces in full. */
    nonFinalText: visibleText(tokens.filter((token) => token.is_final !== true)),
    endpointCount: tokens.filter(isEndpoint).length,
    finalAudioProcMs: numberOrNull(message.final_audio_proc_ms),
    totalAudioProcMs: numberOrNull(message.total_audio_proc_ms),
    finished: message.finished === true,
    errorType: textOrNull(error_type) || (error_code ? String(error_code) : null),
    errorMessage: textOrNull(message.error_message) ?? textOrNull(message.message),
    requestId: textOrNull(message.request_id),
  }
}

export type SonioxResponse = ReturnType<typeof parseSonioxResponse>

/** The run's transcript so far. */
export function createSonioxTranscript() {
  const finalTokens: SonioxToken[] = []
  let nonFinalText = ''
  return {
    // Final tokens pile up, but provisional text is replaced even by an empty one, or a word would
    // appear twice once it is final. 'Hello' with a provisional ' word', followed by a final '
    // world', reads 'Hello world'.
    add(response: SonioxResponse) {
      finalTokens.push(...response.finalTokens)
      nonFinalText = response.nonFinalText
    },
    // Trims only the ends, since the spaces inside belong to the tokens.
    text: () => (visibleText(finalTokens) + nonFinalText).trim(),
    languageCode: () => mainLanguage(finalTokens),
    // Hands out the growing array itself, so a later `add` shows in it and callers must not change
    // it.
    finalTokens: () => finalTokens,
  }
}

/** The language that most of the tokens are tagged with. */
function mainLanguage(tokens: SonioxToken[]): string | null {
  const languages = createLanguageCount()
  // Each spoken token has one vote, however long it is.
  for (const token of tokens) if (isSpoken(token)) languages.add(token.language, 1)
  return languages.main()
}

/** Segment and confidence statistics, for the decision about cleanup. */
export function buildSonioxLiveMetadata(tokens: SonioxToken[] = []) {
  const { segments, segmentBoundaries } = locateSegments(utterancesOf(tokens))
  // A word without a confidence is treated as 1 below, so it never counts as low.
  const words = tokens.filter(isSpoken)
  return {
    provider: 'soniox',
    turnCount: segments.length,
    utteranceBoundaryCount: tokens.filter(isEndpoint).length,
    wordMetadataCount: words.length,
    lowConfidenceWordCount: words.filter(({ confidence }) => (numberOrNull(confidence) ?? 1) < LOW_CONFIDENCE).length,
    segments,
    segmentBoundaries,
  } satisfies LiveMetadata
}

/** The texts between endpoints. */
function utterancesOf(tokens: SonioxToken[]): Utterance[] {
  // Starting with an open group keeps text before the first endpoint, and text after the last one
  // needs no endpoint to close it. Two endpoints in a row leave an empty group.
  const groups: SonioxToken[][] = [[]]
  for (const token of tokens) {
    if (isEndpoint(token)) groups.push([])
    else groups.at(-1)?.push(token)
  }
  // Tokens without times are passed over: the first known start and the last known end count.
  // 'First' from 0 to 400 and '.' ending at 500 span 0 to 0.5 seconds.
  return groups.map((group) => ({
    text: visibleText(group),
    audioStartSeconds: seconds(group.find(({ start_ms }) => numberOrNull(start_ms) !== null)?.start_ms),
    audioEndSeconds: seconds(group.findLast(({ end_ms }) => numberOrNull(end_ms) !== null)?.end_ms),
  }))
}

/**
 * Compares with undefined because 0 is a valid time, the very start of the audio.
 */
const seconds = (milliseconds: number | undefined) => (milliseconds === undefined ? null : milliseconds / 1000)
