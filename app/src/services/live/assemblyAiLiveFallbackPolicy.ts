/**
 * Decides whether AssemblyAI's live transcript of a short dictation is bad enough to transcribe the saved clip again.
 * Low language confidence or many turns are not enough on their own: correct transcripts have them too.
 */
import type { LiveMetadata } from '../../shared/liveTranscription'
import { anyOf, countWords, normalizeText } from '../../shared/text/phrases'
import { hasMixedScripts, readSpeechFigures, SUBTITLE_PHRASES } from './liveCleanupSignals'
import type { ArtifactSanitizerResult } from './whisperArtifactSanitizer'

interface FallbackInput {
  text: string
  /** The text before hallucinated phrases were removed. */
  originalText?: string
  liveMetadata?: LiveMetadata | null
  languageCode?: string | null
  languageConfidence?: number | null
  artifactSanitizerResult?: ArtifactSanitizerResult | null
  audioBlob: Blob | null
  styleMode?: string
}

/**
 * Inferred from the return statements, so it follows them without a second declaration. Its early
 * variants carry the figures but neither `reasons` nor the evidence, which a reader of the
 * decision has to allow for.
 */
export type LiveBatchFallbackDecision = ReturnType<typeof shouldFallbackAssemblyAiLiveToBatch>

/** Returns the decision, plus the evidence it was based on, for logging. */
export function shouldFallbackAssemblyAiLiveToBatch(input: FallbackInput) {
  const { text, originalText, languageCode = null, languageConfidence = null, audioBlob, styleMode } = input
  // `originalWords` is counted here on the raw text. In the full decision the evidence is spread
  // after these figures, so its count, taken on the normalised text, replaces this one.
  const figures = {
    words: countWords(text),
    originalWords: countWords(originalText || text),
    audioBytes: audioBlob?.size ?? 0,
    languageCode,
    languageConfidence,
  }
  // An empty blob counts like a missing one, because neither leaves audio to transcribe again.
  // Both early exits come before any evidence is read.
  if (!figures.audioBytes) return { run: false, reason: 'no_audio_blob', ...figures }
  if (styleMode?.toLowerCase() === 'raw') return { run: false, reason: 'style_raw', ...figures }

  const evidence = readEvidence(input)
  const signs = readSigns(evidence)
  // Each of these four signs is enough by itself. They rule out `trustedShortTranscript`, so good
  // confidence values can't outweigh a removed artifact.
  const isCertain =
    signs.empty_after_artifact_sanitizer ||
    signs.short_artifact_removed ||
    signs.subtitle_or_boilerplate_artifact ||
    signs.non_latin_cyrillic_script_island
  const trustedShortTranscript = !isCertain && isTrustworthy(evidence)
  const run = isCertain || (isDamaged(signs, evidence) && !trustedShortTranscript)
  // Keeps the codes of the signs that apply, in the order in which `readSigns` lists them. The
  // list may be filled even when `run` is false; `reason` then says `trusted_live_asr` and
  // `reasons` still shows what was overruled.
  const reasons = Object.entries(signs).flatMap(([code, applies]) => (applies ? code : []))
  // Takes the transcript out of the evidence, so that the returned object, which is meant for
  // logging, carries measurements and not the dictated words.
  const { heard, ...evidenceForLog } = evidence
  return {
    run,
    reason: run ? reasons.join(',') : 'trusted_live_asr',
    reasons,
    ...figures,
    ...evidenceForLog,
    trustedShortTranscript,
  }
}

type Evidence = ReturnType<typeof readEvidence>

function readEvidence({
  text,
  originalText,
  liveMetadata,
  languageConfidence = null,
  artifactSanitizerResult,
}: FallbackInput) {
  const speech = readSpeechFigures(liveMetadata)
  // Judges the text as it was before phrases were removed, since the removed part is itself
  // evidence. An empty `originalText` falls back to `text`.
  const heard = normalizeText(originalText || text)
  // Without word metadata the ratio is divided by 1 instead of 0, which keeps it a number: no
  // doubtful words among none gives 0. `isEmpty` looks at the cleaned text, unlike the word count
  // and the script profile.
  return {
    ...speech,
    heard,
    originalWords: countWords(heard),
    isEmpty: !text.trim(),
    languageConfidence,
    liveAvgConfidence: liveMetadata?.avgConfidence ?? null,
    lowConfidenceWordRatio: speech.liveLowConfidenceWordCount / (speech.liveWordMetadataCount || 1),
    removedArtifactCount: artifactSanitizerResult?.removedArtifacts.length ?? 0,
    ambiguousArtifactCount: artifactSanitizerResult?.ambiguousArtifactCount ?? 0,
    scriptProfile: getScriptProfile(heard),
  }
}

const SUBTITLE_OR_BOILERPLATE = anyOf(`${SUBTITLE_PHRASES}|sous-titrage|suscríbete al canal|subscribe to the channel`)

/** The keys are the reason codes that are logged. */
function readSigns(evidence: Evidence) {
  const { heard, originalWords: words, removedArtifactCount, languageConfidence } = evidence
  const { latin, cyrillic, nonLatinCyrillic } = evidence.scriptProfile
  const hasSeveralScripts = latin + cyrillic > 0 || hasMixedScripts(heard)
  // A single word is below the range, so none of the signs built on `isShort` can apply to it.
  const isShort = words >= 2 && words <= 20
  // Limits are inclusive, and a missing confidence raises no sign: null is excluded for the
  // language and read as 1 for the average. `mixed_scripts_short_text` implies
  // `non_latin_cyrillic_script_island`, whose conditions are wider, so it adds a reason code but
  // doesn't change the decision. `short_ambiguous_artifact` is likewise reported without starting
  // a run by itself.
  return {
    empty_after_artifact_sanitizer: evidence.isEmpty && removedArtifactCount > 0,
    short_artifact_removed: removedArtifactCount > 0 && words <= 20,
    short_ambiguous_artifact: evidence.ambiguousArtifactCount > 0 && words <= 20,
    subtitle_or_boilerplate_artifact: SUBTITLE_OR_BOILERPLATE.test(heard) && words <= 24,
    mixed_scripts_short_text: nonLatinCyrillic > 0 && hasSeveralScripts && words <= 24,
    non_latin_cyrillic_script_island: nonLatinCyrillic > 0 && words <= 30,
    low_language_confidence_short_text: isShort && languageConfidence !== null && languageConfidence <= 0.55,
    many_turns_short_text: isShort && evidence.liveTurnCount >= 4,
    many_utterance_boundaries_short_text: isShort && evidence.liveUtteranceBoundaryCount >= 3,
    many_long_pauses_short_text: isShort && evidence.livePauseCountOver500Ms >= 2,
    very_large_inter_word_gap_short_text: isShort && evidence.liveMaxInterWordGapMs >= 1200,
    many_low_confidence_words: isShort && hasDoubtfulWords(evidence),
    low_average_word_confidence: isShort && (evidence.liveAvgConfidence ?? 1) <= 0.72,
  }
}

/**
 * Three doubtful words of ten give 0.3 and count; two of ten give 0.2 and don't. The second
 * condition matters when the metadata holds more words than the text: two of eight is just 0.25,
 * but is enough for a text of up to six words.
 */
const hasDoubtfulWords = ({ lowConfidenceWordRatio, liveLowConfidenceWordCount, originalWords }: Evidence) =>
  lowConfidenceWordRatio >= 0.3 || (originalWords <= 6 && liveLowConfidenceWordCount >= 2)

/** Low language confidence and fragmentation count only together with low-confidence words or long pauses. */
function isDamaged(signs: ReturnType<typeof readSigns>, evidence: Evidence): boolean {
  // The last two signs also stand in `isConfirmed`, so long pauses or one very large gap are
  // enough alone. The first three need a sign from the other list.
  const isSuspicious =
    signs.low_language_confidence_short_text ||
    signs.many_turns_short_text ||
    signs.many_utterance_boundaries_short_text ||
    signs.many_long_pauses_short_text ||
    signs.very_large_inter_word_gap_short_text
  const isConfirmed =
    signs.many_long_pauses_short_text ||
    signs.very_large_inter_word_gap_short_text ||
    signs.many_low_confidence_words ||
    signs.low_average_word_confidence
  // Ten words with an average confidence of 0.70 count as damaged if there was one pause over 350
  // ms. The same words in a single turn without such a pause don't, unless another sign applies.
  const isInPieces = evidence.liveTurnCount >= 2 || evidence.livePauseCountOver350Ms >= 1
  return (
    (isSuspicious && isConfirmed) ||
    signs.many_low_confidence_words ||
    (signs.low_average_word_confidence && evidence.originalWords <= 12 && isInPieces)
  )
}

/** Short Cyrillic texts and technical phrases are correct more often than the recogniser's confidence suggests. */
function isTrustworthy(evidence: Evidence): boolean {
  const { originalWords: words, lowConfidenceWordRatio, liveAvgConfidence, scriptProfile } = evidence
  // The same limits as for the pause signs in `readSigns`, so damage shown by pauses or a large
  // gap can't be overruled by trust.
  if (evidence.livePauseCountOver500Ms >= 2 || evidence.liveMaxInterWordGapMs >= 1200) return false
  if ((liveAvgConfidence ?? 1) <= 0.55) return false
  // Decides at once, whatever the script. Four doubtful words of five give 0.8 and are still
  // trusted, provided that the average confidence passed the check above.
  if (isShortTechnicalPhrase(evidence.heard, words)) return lowConfidenceWordRatio < 0.85

  const { latin, cyrillic } = scriptProfile
  // With 14 Cyrillic and 6 Latin letters the text passes, as 14 is at least 12. With 8 Latin
  // letters it fails.
  const isMostlyCyrillic = words >= 2 && words <= 20 && cyrillic > 0 && cyrillic >= 2 * latin
  // The second condition catches short texts below the ratio: four doubtful words of eight are
  // only 0.5, yet too many.
  const isHopeless = lowConfidenceWordRatio >= 0.6 || (words <= 8 && evidence.liveLowConfidenceWordCount >= 4)
  return isMostlyCyrillic && !isHopeless
}

/** Counts characters by script, so that a Russian text with an English name still counts as mostly Cyrillic. */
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

/**
 * `\b` knows only ASCII word characters, so a term with a Cyrillic ending attached still matches.
 * There is no `g` flag, so `test` keeps no position between calls.
 */
const TECHNICAL_WORD =
  /\b(?:api|sdk|ur[li]|https?|endpoint|websocket|docker|developer|mode|flow|link|fallback|cleanup|batch|live)\b/i

const isShortTechnicalPhrase = (text: string, words: number) =>
  words <= 6 && (/[-_/]/.test(text) || TECHNICAL_WORD.test(text) || /\b[a-z]+[A-Z][A-Za-z]*\b/.test(text))
