/**
 * Whether AssemblyAI's live transcript of a short dictation is so damaged that the saved clip is transcribed as a whole. A doubtful
 * language or many turns do not suffice: correct transcripts have them too.
 */
import type { LiveMetadata } from '../../shared/liveTranscription'
import { anyOf, countWords, normalizeText } from '../../shared/text/phrases'
import { hasMixedScripts, SUBTITLE_PHRASES } from './liveCleanupSignals'
import type { ArtifactSanitizerResult } from './whisperArtifactSanitizer'

interface FallbackQuestion {
  text: string
  /** The text before invented phrases were taken out. */
  originalText?: string
  liveMetadata?: LiveMetadata | null
  languageCode?: string | null
  languageConfidence?: number | null
  artifactSanitizerResult?: ArtifactSanitizerResult | null
  audioBlob: Blob | null
  styleMode?: string
}

/** With all that it rests on, for the log. */
export type LiveBatchFallbackDecision = ReturnType<typeof shouldFallbackAssemblyAiLiveToBatch>

export function shouldFallbackAssemblyAiLiveToBatch({
  text,
  originalText,
  liveMetadata,
  languageCode = null,
  languageConfidence = null,
  artifactSanitizerResult,
  audioBlob,
  styleMode,
}: FallbackQuestion) {
  const heard = normalizeText(originalText || text)
  const originalWords = countWords(heard)
  const audioBytes = audioBlob?.size ?? 0
  const figures = { words: countWords(text), originalWords, audioBytes, languageCode, languageConfidence }
  if (!audioBytes) return { run: false, reason: 'no_audio_blob', ...figures }
  if (styleMode?.toLowerCase() === 'raw') return { run: false, reason: 'style_raw', ...figures }

  const speech = readSpeechFigures(liveMetadata)
  const scriptProfile = getScriptProfile(heard)
  const removedArtifactCount = artifactSanitizerResult?.removedArtifacts.length ?? 0
  const ambiguousArtifactCount = artifactSanitizerResult?.ambiguousArtifactCount ?? 0
  const confidence = judgeConfidence(speech, originalWords)

  const { latin, cyrillic, nonLatinCyrillic } = scriptProfile
  const hasOtherScript = nonLatinCyrillic > 0
  const isShort = originalWords >= 2 && originalWords <= 20
  const signs = {
    empty_after_artifact_sanitizer: !text.trim() && removedArtifactCount > 0,
    short_artifact_removed: removedArtifactCount > 0 && originalWords <= 20,
    short_ambiguous_artifact: ambiguousArtifactCount > 0 && originalWords <= 20,
    subtitle_or_boilerplate_artifact: SUBTITLE_OR_BOILERPLATE.test(heard) && originalWords <= 24,
    mixed_scripts_short_text: hasOtherScript && (latin + cyrillic > 0 || hasMixedScripts(heard)) && originalWords <= 24,
    non_latin_cyrillic_script_island: hasOtherScript && originalWords <= 30,
    low_language_confidence_short_text: isShort && languageConfidence !== null && languageConfidence <= 0.55,
    many_turns_short_text: isShort && speech.liveTurnCount >= 4,
    many_utterance_boundaries_short_text: isShort && speech.liveUtteranceBoundaryCount >= 3,
    many_long_pauses_short_text: isShort && speech.livePauseCountOver500Ms >= 2,
    very_large_inter_word_gap_short_text: isShort && speech.liveMaxInterWordGapMs >= 1200,
    many_low_confidence_words: isShort && confidence.hasDoubtfulWords,
    low_average_word_confidence: isShort && confidence.isLow,
  }

  const strongSignal =
    signs.empty_after_artifact_sanitizer ||
    signs.short_artifact_removed ||
    signs.subtitle_or_boilerplate_artifact ||
    signs.non_latin_cyrillic_script_island
  const isFragmented =
    signs.many_turns_short_text ||
    signs.many_utterance_boundaries_short_text ||
    signs.many_long_pauses_short_text ||
    signs.very_large_inter_word_gap_short_text
  const hasCorroboratingEvidence =
    confidence.hasDoubtfulWords ||
    confidence.isLow ||
    speech.livePauseCountOver500Ms >= 2 ||
    speech.liveMaxInterWordGapMs >= 1200
  const lowWordConfidence =
    signs.many_low_confidence_words ||
    (signs.low_average_word_confidence &&
      originalWords <= 12 &&
      (speech.liveTurnCount >= 2 || speech.livePauseCountOver350Ms >= 1))

  const cyrillicDominantShortText = isShort && cyrillic > 0 && cyrillic >= 2 * latin && !hasOtherScript
  const shortTechnicalPhrase = isShortTechnicalPhrase(heard, originalWords) && !hasOtherScript
  const trustedShortTranscript =
    !strongSignal &&
    (cyrillicDominantShortText || shortTechnicalPhrase) &&
    !(shortTechnicalPhrase ? confidence.isHopelessForJargon : confidence.isHopeless) &&
    speech.livePauseCountOver500Ms <= 1 &&
    speech.liveMaxInterWordGapMs < 1200

  const isDamaged =
    ((signs.low_language_confidence_short_text || isFragmented) && hasCorroboratingEvidence) || lowWordConfidence
  const run = strongSignal || (isDamaged && !trustedShortTranscript)
  const reasons = Object.entries(signs).flatMap(([code, applies]) => (applies ? code : []))
  return {
    run,
    reason: run ? reasons.join(',') : 'trusted_live_asr',
    reasons,
    ...figures,
    ...speech,
    removedArtifactCount,
    ambiguousArtifactCount,
    scriptProfile,
    trustedShortTranscript,
    cyrillicDominantShortText,
    shortTechnicalPhrase,
    lowConfidenceWordRatio: confidence.lowConfidenceWordRatio,
  }
}

const SUBTITLE_OR_BOILERPLATE = anyOf(`${SUBTITLE_PHRASES}|sous-titrage|suscríbete al canal|subscribe to the channel`)

function readSpeechFigures(metadata: LiveMetadata | null | undefined) {
  const {
    turnCount = 0,
    utteranceBoundaryCount = 0,
    pauseCountOver350Ms = 0,
    pauseCountOver500Ms = 0,
    maxInterWordGapMs = 0,
    lowConfidenceWordCount = 0,
    wordMetadataCount = 0,
    avgConfidence = null,
  } = metadata ?? {}
  return {
    liveTurnCount: turnCount,
    liveUtteranceBoundaryCount: utteranceBoundaryCount,
    livePauseCountOver350Ms: pauseCountOver350Ms,
    livePauseCountOver500Ms: pauseCountOver500Ms,
    liveMaxInterWordGapMs: maxInterWordGapMs,
    liveLowConfidenceWordCount: lowConfidenceWordCount,
    liveWordMetadataCount: wordMetadataCount,
    liveAvgConfidence: avgConfidence,
  }
}

function judgeConfidence(
  {
    liveLowConfidenceWordCount: doubtful,
    liveWordMetadataCount: all,
    liveAvgConfidence: average,
  }: ReturnType<typeof readSpeechFigures>,
  words: number,
) {
  const ratio = all > 0 ? doubtful / all : 0
  const isVeryLow = average !== null && average <= 0.55
  return {
    lowConfidenceWordRatio: ratio,
    isLow: average !== null && average <= 0.72,
    hasDoubtfulWords: all > 0 && (ratio >= 0.3 || (words <= 6 && doubtful >= 2)),
    isHopeless: all > 0 && (ratio >= 0.6 || (words <= 8 && doubtful >= 4) || isVeryLow),
    /** Recognisers are never sure of names and commands. */
    isHopelessForJargon: ratio >= 0.85 || isVeryLow,
  }
}

/** Characters by script, so that a long Russian text may hold an English name. */
function getScriptProfile(text: string) {
  const count = (characters: RegExp) => text.match(characters)?.length ?? 0
  return {
    latin: count(/\p{Script=Latin}/gu),
    cyrillic: count(/\p{Script=Cyrillic}/gu),
    nonLatinCyrillic: count(
      /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Hangul}\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Greek}]/gu,
    ),
  }
}

const TECHNICAL_WORD =
  /\b(?:api|sdk|ur[li]|https?|endpoint|websocket|docker|developer|mode|flow|link|fallback|cleanup|batch|live)\b/i

const isShortTechnicalPhrase = (text: string, words: number) =>
  words <= 6 && (/[-_/]/.test(text) || TECHNICAL_WORD.test(text) || /\b[a-z]+[A-Z][A-Za-z]*\b/.test(text))
