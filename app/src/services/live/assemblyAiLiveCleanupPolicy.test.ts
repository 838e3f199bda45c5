/*
 * Pins down when a live transcript goes to the cleanup model and which reason codes explain the
 * decision. The first table feeds in texts, some with recogniser metadata, and compares the
 * complete reason string; the second covers the settings that overrule or add to the text signals.
 * The rest checks which codes justify a longer wait, how glossary terms turn a skipped cleanup
 * into a running one, and which provider name the request carries. Reason strings are compared
 * exactly, so reordering or renaming codes breaks these tests.
 */
import { describe, expect, it } from 'vitest'
import type { LiveMetadata } from '../../shared/liveTranscription'
import {
  isHighValueCleanupReason,
  type LiveCleanupDecision,
  shouldCleanupAssemblyAiLiveTranscript as shouldCleanup,
} from './assemblyAiLiveCleanupPolicy'
import { getLiveCleanupRequestProvider, requireLiveGlossaryCleanup } from './liveCleanupRouting'
import { sanitizeFullLiveTranscript } from './whisperArtifactSanitizer'

/**
 * Makes a text of exactly count words: words(4) is "Yes, one two three." The nine repeats of eight
 * words allow a count of up to 73. The comma and the end mark keep no_punctuation out of the
 * results, so the length alone decides.
 */
const words = (count: number, end = '.') =>
  `Yes, ${'one two three four five six seven eight '
    .repeat(9)
    .split(' ', count - 1)
    .join(' ')}${end}`
/**
 * Only the texts and their order matter to these cases; the positions and times are filler. The
 * cases pass an unrelated main text, which shows that the signal comes from the segments.
 */
const segments = (...texts: string[]): LiveMetadata => ({
  provider: 'gladia',
  segments: texts.map((text, index) => ({
    index,
    text,
    startChar: 0,
    endChar: 0,
    audioStartSeconds: 0,
    audioEndSeconds: 0,
  })),
})
/**
 * Two turns, so that rows can add one more property, such as the low-confidence count, without
 * repeating the rest.
 */
const soniox: LiveMetadata = { provider: 'soniox', turnCount: 2, utteranceBoundaryCount: 1 }
/**
 * The same turn count under another provider. Together with the length of the text it triggers the
 * fragmented-speech reason: 14 words do, 17 do not.
 */
const inTurns: LiveMetadata = { provider: 'assemblyai', turnCount: 2 }

// Many rows come in pairs on both sides of a limit. Seven words without punctuation are
// short_simple and eight are no_punctuation; 24 words are skipped and 25 are long_text. "Now we go
// home." adds four words, so words(13) makes 17 and is skipped, while words(14) makes 18 and
// counts as multi_sentence.
describe('cleanup reasons', () => {
  it.each<[text: string, reason: string, liveMetadata?: LiveMetadata]>([
    ['', 'empty'],
    ['See you tomorrow.', 'short_simple'],
    ['one two three four five six seven', 'short_simple'],
    ['one two three four five six seven eight', 'no_punctuation'],
    [words(10), 'short_simple'],
    [words(11), 'auto_skip'],
    [words(24), 'auto_skip'],
    [words(25), 'long_text'],
    [`Now we go home. ${words(13)}`, 'auto_skip'],
    [`Now we go home. ${words(14)}`, 'multi_sentence'],
    ['Milk, bread, and cheese.', 'likely_list'],
    ['Well, I think that, honestly, it works, if we ship today.', 'auto_skip'],
    ['Let us meet on Wednesday, no, Thursday.', 'self_correction'],
    // Subtitle credits and thank-yous.
    ['Now send me the report. Thank you.', 'subtitle_artifact,known_artifact_phrase,short_fragment'],
    ['Thank you, that works.', 'short_simple'],
    ['thank you for watching', 'subtitle_artifact,known_artifact_phrase'],
    ['I wanted to say thank you for watching the children last night.', 'auto_skip'],
    ['Thanks!', 'known_artifact_phrase'],
    ['Субтитры создавал кто-то', 'subtitle_artifact'],
    ['Das Untertitelformat stimmt.', 'short_simple'],
    // Scripts, digits and technical words.
    ['Сегодня мы обсудим новый onboarding процесс.', 'mixed_scripts'],
    ['Обсудим новый onboarding процесс.', 'short_simple'],
    ['Open trial-lesson link.', 'short_simple'],
    ['Please update the trial-lesson link in our onboarding flow.', 'technical_or_number'],
    ['Мы поговорим чуть-чуть, потом выберем какое-то хорошее решение вместе.', 'short_simple'],
    // Hesitations and repeats.
    ['Um, I think we should go now.', 'short_simple'],
    ['Um, ну, I go.', 'many_fillers'],
    ['Um, I really think that we should go home right now, today.', 'filler'],
    ['Also, äh, ja.', 'filler_cluster'],
    ['Hmmm, это good.', 'short_simple'],
    ['The s-s-so called.', 'stutter'],
    ['w-we have an e-mail', 'short_simple'],
    ['the the', 'short_simple'],
    ['Yes, yes, great', 'restart,repeated_tokens'],
    ['I think, I think we go.', 'repeated_phrase'],
    // The recogniser's segment metadata.
    ['So. We can— Do it right away.', 'cutoff_dash,short_fragment', soniox],
    ['и они как... С одной стороны, они выделены', 'ellipsis,short_fragment', soniox],
    ['Москва — столица России.', 'short_simple', soniox],
    ['whatever the text', 'pause_boundary_capitalization', segments('I was wondering whether', 'She has time')],
    ['whatever the text', 'short_simple', segments('We finished.', 'She left', 'NASA about', 'Haus in', ' ')],
    [
      'I hope that She comes.',
      'pause_boundary_capitalization,structured_short_speech,fragmented_short_speech',
      inTurns,
    ],
    [words(14), 'fragmented_short_speech', inTurns],
    [words(17), 'auto_skip', inTurns],
    ['I like this one.', 'low_confidence_short_speech', { ...soniox, lowConfidenceWordCount: 2 }],
  ])('%j: %s', (text, reason, liveMetadata) => {
    const decision = shouldCleanup({ text, liveMetadata })
    // These three codes mean that the cleanup is skipped; each other reason in the table must come
    // with run set to true. A new skip code used in the table has to be added here.
    const isSkipped = ['empty', 'short_simple', 'auto_skip'].includes(reason)
    expect(decision).toMatchObject({ reason, run: !isSkipped })
  })

  // Short and free of problems, so by itself it gives short_simple. Any other reason below comes
  // from the settings. The first rows combine opposing settings to fix the precedence: the raw
  // style beats the policy "always", and the policy "never" beats agent mode.
  const text = 'See you tomorrow.'
  it.each<[Parameters<typeof shouldCleanup>[0], reason: string]>([
    [{ text, styleMode: 'RAW', policy: 'always', agentMode: true }, 'style_raw'],
    [{ text, policy: 'never', agentMode: true }, 'policy_never'],
    [
      { text: ' ', policy: 'always', artifactSanitizerResult: sanitizeFullLiveTranscript('Thanks for watching') },
      'empty_after_sanitization',
    ],
    [{ text, styleMode: 'casual', targetLanguage: 'original' }, 'short_simple'],
    [
      { text, styleMode: 'formal', policy: 'always', agentMode: true, targetLanguage: 'de' },
      'policy_always,agent_mode,style_formal,translation',
    ],
    [{ text, artifactSanitizerResult: sanitizeFullLiveTranscript('Thank you') }, 'ambiguous_artifact'],
  ])('%j: %s', (question, reason) => {
    expect(shouldCleanup(question)).toMatchObject({ reason })
  })
})

// One high-value code in the list is enough. The row with a space after the comma requires
// trimming, and the empty string, which splits into one empty code, must not count.
it.each([
  ['short_simple,active_prompt', true],
  ['style_formal', true],
  ['self_correction, likely_list', true],
  ['batch_fallback_raw,short_simple', false],
  ['short_simple,live_glossary', false],
  ['', false],
])('%j is a high-value reason: %s', (reason, isWorthIt) => {
  expect(isHighValueCleanupReason(reason)).toBe(isWorthIt)
})

describe('glossary terms', () => {
  // A decision that skips the cleanup, the starting point for adding the glossary reason.
  const skipped = shouldCleanup({ text: 'See you.' })
  // Everything here speaks for a forced cleanup. Each row further down changes one circumstance
  // and expects the effect to disappear.
  const question = { liveProvider: 'deepgram', glossaryTermCount: 3, hasText: true } as const

  it('force a cleanup when the live provider did not receive them', () => {
    // Separates the two fields that may change from the rest, so that the last check can show that
    // policy and signals are carried over untouched.
    const { run, reason, ...signals } = requireLiveGlossaryCleanup(skipped, question)
    expect({ run, reason }).toEqual({ run: true, reason: 'short_simple,live_glossary' })
    expect(skipped).toMatchObject(signals)
  })

  // Only the flag is flipped, so this row tests that a cleanup which already runs gets no extra
  // reason code.
  const running: LiveCleanupDecision = { ...skipped, run: true }
  it.each([
    ['Soniox, which receives them', skipped, { liveProvider: 'soniox' }],
    ['no terms', skipped, { glossaryTermCount: 0 }],
    ['no text', skipped, { hasText: false }],
    ['the raw style', skipped, { styleMode: 'Raw' }],
    ['agent mode', skipped, { agentMode: true }],
    ['the policy "never"', skipped, { policy: 'never' }],
    ['a cleanup that runs anyway', running, {}],
  ] as const)('change nothing with %s', (_name, decision, circumstances) => {
    // toBe compares identity: the very same decision object has to come back, not an equal copy.
    expect(requireLiveGlossaryCleanup(decision, { ...question, ...circumstances })).toBe(decision)
  })
})

// Without options the provider stays as it is, so the development switch must be given explicitly.
// The last check shows that the switch leaves another provider alone.
it("sends Amazon's transcripts to a different cleanup model only in development", () => {
  expect(getLiveCleanupRequestProvider('aws', { isDevelopment: true })).toBe('aws-gemini')
  expect(getLiveCleanupRequestProvider('aws')).toBe('aws')
  expect(getLiveCleanupRequestProvider('deepgram', { isDevelopment: true })).toBe('deepgram')
})
