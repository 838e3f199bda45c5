/*
 * Pins down when a live transcript is distrusted and the recorded clip is transcribed again in
 * batch. Each case passes through the artifact sanitizer first, and its result goes to the policy
 * together with the unfiltered text and the recogniser's statistics. One table lists transcripts
 * that must fall back, with their exact reasons; the other lists those that must be trusted in
 * spite of some weak figures.
 */
import { expect, it } from 'vitest'
import type { LiveMetadata } from '../../shared/liveTranscription'
import { shouldFallbackAssemblyAiLiveToBatch as shouldFallback } from './assemblyAiLiveFallbackPolicy'
import { sanitizeFullLiveTranscript } from './whisperArtifactSanitizer'

/**
 * The content does not matter; a clip merely has to exist, or the answer would be no_audio_blob.
 */
const audioBlob = new Blob(['sound'])
/**
 * The policy needs both texts: the sanitized one may be empty, and the original then still shows
 * what was removed.
 */
const ask = (heard: string, liveMetadata?: LiveMetadata, languageConfidence?: number, styleMode?: string) => {
  const artifactSanitizerResult = sanitizeFullLiveTranscript(heard)
  const { text } = artifactSanitizerResult
  const question = { text, originalText: heard, liveMetadata, languageConfidence, artifactSanitizerResult, styleMode }
  return shouldFallback({ ...question, audioBlob })
}

// The reasons are compared as one string, so their order counts too. In the row with "Suscríbete
// al canal" the sanitizer leaves nothing, yet the subtitle reason is still reported.
it.each<[heard: string, reason: string, metadata?: LiveMetadata, languageConfidence?: number]>([
  ['Субтитры сделал Петя', 'subtitle_or_boilerplate_artifact'],
  [
    'Мы завтра пойдём в парк καλημέρα гулять',
    'mixed_scripts_short_text,non_latin_cyrillic_script_island,low_language_confidence_short_text',
    {},
    0.2,
  ],
  [
    'Domani andiamo tutti insieme al mare con loro',
    'many_low_confidence_words,low_average_word_confidence',
    { turnCount: 2, wordMetadataCount: 8, lowConfidenceWordCount: 4, avgConfidence: 0.61 },
    0.9,
  ],
  ['Suscríbete al canal', 'empty_after_artifact_sanitizer,short_artifact_removed,subtitle_or_boilerplate_artifact'],
  [
    'We will meet there tomorrow',
    'low_language_confidence_short_text,many_long_pauses_short_text,very_large_inter_word_gap_short_text',
    { pauseCountOver500Ms: 2, maxInterWordGapMs: 1200 },
    0.55,
  ],
])('falls back to batch transcription for %j', (heard, reason, metadata, languageConfidence) => {
  expect(ask(heard, metadata, languageConfidence)).toMatchObject({ run: true, reason })
})

/**
 * Three turns and three boundaries for a short text. Such fragmentation alone must not cause a
 * fallback.
 */
const inPieces = { turnCount: 3, utteranceBoundaryCount: 3 }
// The counterpart of the table above: single weak figures are not enough. A language confidence of
// 0 is accepted for a long text with good word confidence, and so is an average of 0.62 for a link
// name of three words.
it.each<[heard: string, metadata?: LiveMetadata, languageConfidence?: number]>([
  ['Сегодня утром я пошёл в магазин и купил там хлеб, молоко, сыр и немного яблок.', { avgConfidence: 0.95 }, 0],
  ['Мы потом ещё раз всё проверим', { ...inPieces, wordMetadataCount: 18, lowConfidenceWordCount: 1 }],
  [
    'Да нет же, всё хорошо',
    {
      ...inPieces,
      wordMetadataCount: 5,
      lowConfidenceWordCount: 2,
      avgConfidence: 0.74,
      maxInterWordGapMs: 220,
    },
    0,
  ],
  ['Сегодня мы обсудим новый onboarding процесс.'],
  ['trial-lesson link', { wordMetadataCount: 3, lowConfidenceWordCount: 2, avgConfidence: 0.62 }, 0.51],
  ['Thank you'],
])('trusts %j', (heard, metadata, languageConfidence) => {
  expect(ask(heard, metadata, languageConfidence)).toMatchObject({ run: false, reason: 'trusted_live_asr' })
})

// Both calls use a text that looks like a subtitle credit, so the skip must come from the style or
// from the missing clip. The second call bypasses ask(), which supplies a clip each time.
it('does not fall back in the raw style or without a clip', () => {
  expect(ask('Субтитры', {}, 1, 'RAW')).toMatchObject({ run: false, reason: 'style_raw' })
  expect(shouldFallback({ text: 'Субтитры', audioBlob: null })).toMatchObject({ run: false, reason: 'no_audio_blob' })
})
