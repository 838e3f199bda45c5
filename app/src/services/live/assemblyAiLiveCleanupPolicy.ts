/**
 * Decides whether the cloud cleanup model rewrites a live transcript before it is pasted. Applies to every live
 * provider. Cleanup delays the paste, so a short text without problems skips it.
 */
import type { LiveMetadata } from '../../shared/liveTranscription'
import {
  hasCutoffDash,
  hasEllipsis,
  hasRestart,
  hasSelfCorrection,
  hasShortFragmentSentence,
  likelyEmailDetected,
  likelyListDetected,
} from '../../shared/text/cleanupSignals'
import { countWords, normalizeText } from '../../shared/text/phrases'
import {
  countFillers,
  countStutters,
  getStructuredSpeechSignals,
  hasFillerCluster,
  hasKnownArtifactPhrase,
  hasMixedScripts,
  hasNumbersOrTechnicalTokens,
  hasPauseBoundaryCapitalizationIssue,
  hasRepeatedPhrase,
  hasRepeatedTokens,
  hasSuspiciousSubtitleArtifact,
} from './liveCleanupSignals'
import type { ArtifactSanitizerResult } from './whisperArtifactSanitizer'

/**
 * "never" stops the cleanup whatever the text looks like, "always" adds a reason of its own, and
 * "auto" leaves the choice to the signals and the other settings.
 */
export type LiveCleanupPolicy = 'auto' | 'always' | 'never'

interface CleanupInput {
  text: string
  /**
   * Compared without regard to case. Missing or empty means the default style.
   */
  styleMode?: string
  agentMode?: boolean
  /** The language to translate into. */
  targetLanguage?: string
  policy?: LiveCleanupPolicy
  liveMetadata?: LiveMetadata | null
  /**
   * Used twice: to tell an empty recording from a text that the sanitizer emptied, and to run the
   * cleanup when it found ambiguous phrases.
   */
  artifactSanitizerResult?: ArtifactSanitizerResult | null
}

/** The decision, plus the signals it was based on, for logging. */
export type LiveCleanupDecision = Signals & {
  run: boolean
  /** Comma-separated reason codes. */
  reason: string
  policy: LiveCleanupPolicy
}

/**
 * Derived from the function, so a signal added there becomes part of each decision and of its log
 * entry.
 */
type Signals = ReturnType<typeof readSignals>

/**
 * Collects the signals without judging them. The limits that turn a signal into a reason are
 * mostly in the table of shouldCleanupAssemblyAiLiveTranscript.
 */
function readSignals(text: string, liveMetadata: LiveMetadata | null) {
  const words = countWords(text)
  // For sentences, a run of end marks counts once, and only before whitespace or the end of the
  // text: "Well... yes." has two, and the point in "3.5" is none.
  return {
    words,
    sentences: text.match(/(?<![.!?。！？])[.!?。！？]+(?=\s|$)/g)?.length ?? 0,
    listDetected: likelyListDetected(text),
    emailDetected: likelyEmailDetected(text),
    fillerCount: countFillers(text),
    fillerClusterDetected: hasFillerCluster(text),
    stutterCount: countStutters(text),
    selfCorrectionDetected: hasSelfCorrection(text),
    restartDetected: hasRestart(text),
    repeatedTokens: hasRepeatedTokens(text),
    repeatedPhrase: hasRepeatedPhrase(text),
    noPunctuation: words >= 8 && !/[.,!?;:…，。！？；：]/.test(text),
    ellipsisDetected: hasEllipsis(text),
    cutoffDashDetected: hasCutoffDash(text),
    shortFragmentDetected: hasShortFragmentSentence(text),
    subtitleArtifactDetected: hasSuspiciousSubtitleArtifact(text),
    knownArtifactPhraseDetected: hasKnownArtifactPhrase(text),
    mixedScriptsDetected: hasMixedScripts(text),
    technicalTokenDetected: hasNumbersOrTechnicalTokens(text),
    pauseBoundaryCapitalizationDetected: hasPauseBoundaryCapitalizationIssue(text, liveMetadata),
    ...getStructuredSpeechSignals(liveMetadata, words),
  }
}

/**
 * Works in three stages: settings and empty text that rule out a cleanup, then a table of
 * independent reasons, then a skip if none of them holds.
 */
export function shouldCleanupAssemblyAiLiveTranscript({
  text: heard,
  styleMode,
  agentMode = false,
  targetLanguage = 'auto',
  policy = 'auto',
  liveMetadata = null,
  artifactSanitizerResult = null,
}: CleanupInput): LiveCleanupDecision {
  const text = normalizeText(heard)
  const style = styleMode?.toLowerCase() || 'default'
  // Read before the early returns, so that a skipped cleanup also reports its signals.
  const signals = readSignals(text, liveMetadata)
  const skip = (reason: string) => ({ run: false, reason, policy, ...signals })

  // Comes first because there is nothing to rewrite, not even with the policy "always" or in agent
  // mode.
  if (!text) return skip(artifactSanitizerResult?.removedArtifacts.length ? 'empty_after_sanitization' : 'empty')
  // This check and the next one stand before the table, so no reason in it can overrule the raw
  // style or the policy "never".
  if (style === 'raw') return skip('style_raw')
  if (policy === 'never') return skip('policy_never')

  const { words } = signals
  // Several reasons can hold at once, and their order here is their order in the reason string.
  // The style key is built from the setting: "formal" gives style_formal, while the default and
  // casual styles give a key that stays false. Some signals need a minimum length as well, so that
  // one filler in a text of five words does not delay the paste.
  const reasons: Record<string, boolean> = {
    policy_always: policy === 'always',
    agent_mode: agentMode,
    [`style_${style}`]: style !== 'default' && style !== 'casual',
    translation: !['', 'auto', 'original'].includes(targetLanguage),
    long_text: words >= 25,
    multi_sentence: signals.sentences >= 2 && words >= 18,
    likely_list: signals.listDetected,
    likely_email: signals.emailDetected,
    no_punctuation: signals.noPunctuation,
    pause_boundary_capitalization: signals.pauseBoundaryCapitalizationDetected,
    subtitle_artifact: signals.subtitleArtifactDetected,
    known_artifact_phrase: signals.knownArtifactPhraseDetected,
    ellipsis: signals.ellipsisDetected,
    cutoff_dash: signals.cutoffDashDetected,
    short_fragment: signals.shortFragmentDetected,
    mixed_scripts: signals.mixedScriptsDetected && words >= 5,
    technical_or_number: signals.technicalTokenDetected && words >= 8,
    structured_short_speech: signals.structuredShortSpeech,
    fragmented_short_speech: signals.fragmentedShortSpeech,
    low_confidence_short_speech: signals.lowConfidenceShortSpeech,
    self_correction: signals.selfCorrectionDetected,
    restart: signals.restartDetected,
    repeated_phrase: signals.repeatedPhrase,
    repeated_tokens: signals.repeatedTokens && words >= 3,
    stutter: signals.stutterCount > 0,
    many_fillers: signals.fillerCount >= 2,
    filler: signals.fillerCount >= 1 && words >= 12,
    filler_cluster: signals.fillerClusterDetected,
    ambiguous_artifact: (artifactSanitizerResult?.ambiguousArtifactCount ?? 0) > 0,
  }
  // Object.keys returns these keys in the order in which they were written, which keeps the reason
  // string stable.
  const reason = Object.keys(reasons).filter((code) => reasons[code])
  // The two codes differ for the log alone: up to 10 words it is short_simple, from 11 on
  // auto_skip. Neither runs the cleanup.
  if (reason.length === 0) return skip(words <= 10 ? 'short_simple' : 'auto_skip')
  return { run: true, reason: reason.join(','), policy, ...signals }
}

/** Reasons that justify a longer wait. Without them the raw text is good enough to paste if the cleanup is slow. */
const HIGH_VALUE_CLEANUP_REASONS = new Set([
  'policy_always',
  'agent_mode',
  'translation',
  'long_text',
  'multi_sentence',
  'likely_list',
  'likely_email',
  'no_punctuation',
  'subtitle_artifact',
  'known_artifact_phrase',
  'active_prompt',
  'ellipsis',
  'cutoff_dash',
  'short_fragment',
])

/**
 * Takes the comma-separated string of a decision, with or without spaces:
 * "short_simple,active_prompt" is true through its second code. Styles are matched by prefix
 * because their codes are built from the setting and cannot be listed. It looks at the codes
 * alone, not at whether the cleanup runs.
 */
export const isHighValueCleanupReason = (reason: string): boolean =>
  reason.split(',').some((code) => HIGH_VALUE_CLEANUP_REASONS.has(code.trim()) || code.trim().startsWith('style_'))
