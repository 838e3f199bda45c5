/**
 * Signals that a live transcript needs a cleanup, in addition to those in shared/text/cleanupSignals. All functions
 * expect whitespace collapsed to single spaces. A match does not change the text.
 */
import type { LiveMetadata } from '../../shared/liveTranscription'
import { hasStandaloneThanks } from '../../shared/text/cleanupSignals'
import { AFTER, alternation, anyOf, BEFORE, countWords } from '../../shared/text/phrases'
import { entries } from '../../shared/text/wordList'
import { hasRepeatedRun } from './repeatedWords'
import { HARD_ARTIFACT_PHRASES, SOFT_ARTIFACT_PHRASES } from './whisperHallucinationPhrases'

/** Returns the words in lower case, without surrounding punctuation. */
const normalizeRepeatTokens = (text: string) =>
  text
    .toLowerCase()
    .split(' ')
    .flatMap((token) => /[\p{L}\p{N}'](?:.*[\p{L}\p{N}'])?/su.exec(token) ?? [])

export const hasRepeatedTokens = (text: string): boolean =>
  normalizeRepeatTokens(text).some((token, index, tokens) => token.length > 1 && token === tokens[index - 1])

export const hasRepeatedPhrase = (text: string): boolean => {
  const tokens = normalizeRepeatTokens(text)
  return [2, 3, 4, 5].some((length) => hasRepeatedRun(tokens, { length, times: 2 }))
}

export const SUBTITLE_PHRASES =
  'thanks for watching|subtitle by|subtitles by|captioned by|продолжение следует|спасибо за просмотр|субтитры|' +
  'untertitel|sous-titres|subtítulos|grazie per la visione'
const SUBTITLE_PHRASE = anyOf(SUBTITLE_PHRASES)
const THANKS_FOR_WATCHING = anyOf('thank you for watching')
const REPEATED_THANKS = new RegExp(`${BEFORE}(?:thank you|спасибо)(?:[.!?\\s]+(?:thank you|спасибо))+${AFTER}`, 'iu')

/** Whether the text contains a subtitle credit, a video outro or a standalone thank-you. */
export function hasSuspiciousSubtitleArtifact(text: string): boolean {
  if (SUBTITLE_PHRASE.test(text)) return true
  if (!/thank you/i.test(text)) return false
  // In a longer text, "thank you for watching" may really have been said.
  const isShort = countWords(text) <= 8
  return hasStandaloneThanks(text) || (THANKS_FOR_WATCHING.test(text) && (isShort || REPEATED_THANKS.test(text)))
}

export function hasKnownArtifactPhrase(text: string): boolean {
  const [phrase = ''] = /[\p{L}\p{N}](?:.*[\p{L}\p{N}])?/su.exec(text.toLowerCase()) ?? []
  return HARD_ARTIFACT_PHRASES.has(phrase) || SOFT_ARTIFACT_PHRASES.has(phrase) || hasStandaloneThanks(text)
}

const HESITATION = anyOf('äh|ähm|euh|uh|uhm|erm|hmm|hm|эм|ээ|э')
export const hasFillerCluster = (text: string): boolean => HESITATION.test(text)

const FILLERS = new RegExp(BEFORE + alternation('uh|um|umm|uhm|erm|euh|äh|ähm|э|эм|ээ|ну|типа') + AFTER, 'giu')
export const countFillers = (text: string): number => text.match(FILLERS)?.length ?? 0

/** "I-I-I think", but neither "e-mail" nor "w-we". */
const STUTTER = /(?<![\p{L}'])(\p{L})(?:[-–—]+\1)+(?![\p{L}'])/giu
export const countStutters = (text: string): number => text.match(STUTTER)?.length ?? 0

const SCRIPTS = [
  /\p{Script=Latin}/u,
  /\p{Script=Cyrillic}/u,
  /\p{Script=Han}/u,
  /\p{Script=Hiragana}/u,
  /\p{Script=Katakana}/u,
  /\p{Script=Hangul}/u,
  /\p{Script=Arabic}/u,
  /\p{Script=Hebrew}/u,
]
export const hasMixedScripts = (text: string): boolean => SCRIPTS.filter((script) => script.test(text)).length >= 2

/** Digits, paths, hyphenated words and domain names. */
const TECHNICAL_CHARACTERS = /[\d/\\_]|[a-z][-.][a-z]/i
const TECHNICAL_WORD = anyOf(
  'slash|dash|hyphen|dot|point|colon|underscore|слэш|слеш|дефис|тире|точка|двоеточие|unterstrich|punkt|schrägstrich|' +
    'api|url|http|https|cloud run|process text|gpt|gemini|assemblyai|whisper|ios|iphone|android',
)
export const hasNumbersOrTechnicalTokens = (text: string): boolean =>
  TECHNICAL_CHARACTERS.test(text) || TECHNICAL_WORD.test(text)

/** Words that usually continue a sentence, so a capital suggests that the recogniser started a new segment. */
const CONTINUATION_WORDS = new Set(
  entries(
    'she|he|it|we|they|this|that|these|those|the|a|an|and|or|but|for|to|of|in|on|at|with|from|as|is|are|' +
      'он|она|оно|они|это|этот|эта|эти|и|но|а|для|в|на|с|из|к|по|у|та|це|цей|ці|але|з|до|' +
      'und|oder|aber|für|mit|von|zu|im|am|auf|der|die|das|' +
      'et|ou|mais|pour|avec|de|du|la|le|les|y|o|pero|para|con|el|los|las',
  ),
)
/** An all-caps word such as "THE" is assumed to be intentional. */
const isSuspiciousPauseBoundaryToken = (token: string) =>
  /^\p{Lu}(?:$|.*\p{Ll})/su.test(token) && CONTINUATION_WORDS.has(token.toLowerCase())

const WORD = /[\p{L}\p{M}][\p{L}\p{M}'’-]*/gu
const endsPhrase = (text: string) => '.!?。！？:;'.includes(text.trimEnd().at(-1) ?? ' ')

/** Detects a wrong capital at a segment boundary: "I was wondering whether She has time." */
export function hasPauseBoundaryCapitalizationIssue(text: string, metadata?: LiveMetadata | null): boolean {
  const segments = (metadata?.segments ?? []).map((segment) => segment.text).filter((segment) => segment.trim())
  if (segments.length >= 2)
    return segments.some(
      (segment, index) =>
        index > 0 &&
        !endsPhrase(segments[index - 1] ?? '') &&
        isSuspiciousPauseBoundaryToken(segment.match(WORD)?.[0] ?? ''),
    )
  // Without segment texts the boundaries are unknown, so check every word.
  if ((metadata?.turnCount ?? 0) < 2) return false
  const [, ...words] = text.matchAll(WORD)
  return words.some(({ 0: word, index }) => isSuspiciousPauseBoundaryToken(word) && !endsPhrase(text.slice(0, index)))
}

/** The recogniser's statistics, with 0 for missing values. */
export function readSpeechFigures(metadata: LiveMetadata | null | undefined) {
  return {
    liveTurnCount: metadata?.turnCount ?? 0,
    liveUtteranceBoundaryCount: metadata?.utteranceBoundaryCount ?? 0,
    liveWordMetadataCount: metadata?.wordMetadataCount ?? 0,
    liveMaxInterWordGapMs: metadata?.maxInterWordGapMs ?? 0,
    livePauseCountOver350Ms: metadata?.pauseCountOver350Ms ?? 0,
    livePauseCountOver500Ms: metadata?.pauseCountOver500Ms ?? 0,
    liveLowConfidenceWordCount: metadata?.lowConfidenceWordCount ?? 0,
  }
}

/** The recogniser's statistics, plus flags for short texts that they suggest are unreliable. */
export function getStructuredSpeechSignals(metadata: LiveMetadata | null | undefined, words: number) {
  const figures = readSpeechFigures(metadata)
  // Gladia and Soniox start a new turn at every short pause, so their turn counts say nothing about quality.
  const isCutByBreath = metadata?.provider === 'gladia' || metadata?.provider === 'soniox'
  const isInTurns = !isCutByBreath && figures.liveTurnCount >= 2
  const hasPauses =
    figures.livePauseCountOver500Ms >= 1 ||
    figures.livePauseCountOver350Ms >= 2 ||
    (!isCutByBreath && figures.liveUtteranceBoundaryCount >= 2)
  const isShort = words >= 3 && words <= 12
  return {
    ...figures,
    structuredShortSpeech: isShort && (hasPauses || isInTurns),
    fragmentedShortSpeech: words >= 3 && words <= 16 && isInTurns,
    lowConfidenceShortSpeech: isShort && figures.liveLowConfidenceWordCount >= 2,
  }
}
