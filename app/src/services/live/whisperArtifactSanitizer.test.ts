/*
 * Pins which texts the sanitizer removes, which it keeps but marks as doubtful, and which it
 * leaves alone. Single turns are judged against the transcript before them, full transcripts line
 * by line with the languages that may occur in them. Each table row is one case, and the tests
 * check the reasons and scores as well as the text, so a change to a phrase list or to the order
 * of the checks shows up here. The kept cases matter as much as the removed ones: they hold
 * ordinary speech that merely contains a listed phrase.
 */
import { describe, expect, it } from 'vitest'
import {
  type ArtifactSanitizerResult,
  isLikelyWhisperArtifactText,
  sanitizeFullLiveTranscript,
  sanitizeLiveTurn,
} from './whisperArtifactSanitizer'

const lines = (...texts: string[]) => texts.join('\n')
/**
 * On the hard list, so it is dropped as "hard" even under "ru": the phrase lists are consulted
 * before the script is.
 */
const OUTRO = 'ご視聴ありがとうございました'
/**
 * An ordinary sentence on neither list, so only its script can get it flagged.
 */
const JAPANESE = '今日は天気がいいですね'

describe('a turn', () => {
  // A soft phrase is dropped from its second occurrence in a row. For the history "Hello.\nThank
  // you.\n\nthank you" the blank line is discarded, three lines remain and the last different one
  // has index 0, so the count is 3 - 0 = 3, this turn included. "merci" under "ru-RU" needs no
  // repetition, because its alphabet does not fit the dictation.
  it.each<[text: string, language: string | null, previousText: string, reason?: string]>([
    ['thank you for watching.', 'en', '', 'hard'],
    ['подписывайтесь на мой канал', 'ru', '', 'hard'],
    [OUTRO, 'ru', '', 'hard'],
    ['thank you', 'en', 'thank you', 'soft'],
    ['thank you', 'en', 'Hello.\nThank you.\n\nthank you', 'soft'],
    ['merci', 'ru-RU', '', 'soft'],
    [JAPANESE, 'ru', '', 'script_mismatch'],
    ['  ', 'en', '', 'empty'],
  ])('is dropped: %j', (text, language, previousText, reason) => {
    const result = sanitizeLiveTurn(text, { previousText, latestLanguageCode: language })
    expect(result).toMatchObject({ text: '', drop: true, reasons: [reason] })
    // A dropped turn is listed as it came in, untrimmed. A blank turn has nothing to list.
    expect(result.removedArtifacts).toEqual(text.trim() ? [text] : [])
  })

  // "hello thank you" is a different line from "thank you", so the count stays at 1 and the turn
  // is only ambiguous. "a b a b a b" has its pair three times, " a b a b a" only two and a half
  // times and so gets no reason. In the sentence with 天気, 2 of 22 characters other than spaces are
  // foreign, far below the half needed for removal.
  it.each<[text: string, language: string | null, previousText: string, reason?: string]>([
    ['thank you', 'en', 'hello thank you', 'soft_ambiguous'],
    ['merci', 'fr', '', 'soft_ambiguous'],
    ['hello hello hello', 'en', '', 'repetition'],
    ['a b a b a b', 'en', '', 'repetition'],
    ['The word is 天気 in Japanese.', 'en', '', 'script_mismatch_partial'],
    [' a b a b a', 'en', ''],
    [JAPANESE, 'ja', ''],
    ['Спасибо, я получил письмо.', 'ru', ''],
    ['Can you add thank you at the end of the email?', 'en', ''],
    ['um', null, ''],
  ])('is kept: %j', (text, language, previousText, reason) => {
    // Kept text comes back unchanged, leading space included. A reason without removal counts as
    // one ambiguous artifact.
    expect(sanitizeLiveTurn(text, { previousText, latestLanguageCode: language })).toMatchObject({
      text,
      drop: false,
      removedArtifacts: [],
      reasons: reason ? [reason] : [],
      ambiguousArtifactCount: reason ? 1 : 0,
    })
  })
})

it('does not flag a thank-you that is not a whole turn', () => {
  // `isStandaloneTurn` is not passed here, and soft phrases are considered only when it is set.
  expect(isLikelyWhisperArtifactText('thank you')).toEqual({ isArtifact: false, confidence: 0, category: null })
})

describe('a transcript', () => {
  // In the first row the outro leaves an empty line behind, while the lines judged as "soft"
  // vanish entirely; the score is the highest finding, 1 over 0.7. Three times "thank you" counts
  // three ambiguous lines, then the second and third go as repeats, which raises the score from
  // 0.3 to 0.7. In the "Done!!" row two phrases are cut one after the other from the end, along
  // with the separators before them.
  it.each<[text: string, language: string | null, expected: Partial<ArtifactSanitizerResult>]>([
    [
      lines('Сегодня был дождь.', OUTRO, 'Завтра будет солнце.', 'thank you', 'thank you'),
      'ru',
      {
        text: lines('Сегодня был дождь.', '', 'Завтра будет солнце.'),
        removedArtifacts: [OUTRO, 'thank you', 'thank you'],
        reasons: ['inline_hard', 'soft'],
        artifactScore: 1,
      },
    ],
    ['thank you for watching\nПродолжение следует.', null, { text: '', drop: true, reasons: ['inline_hard'] }],
    [
      'Я сегодня сходил в магазин. Спасибо за просмотр.',
      'ru',
      { text: 'Я сегодня сходил в магазин.', removedArtifacts: ['Спасибо за просмотр.'] },
    ],
    ['Oggi sono andato in farmacia grazie per la visione', 'it', { text: 'Oggi sono andato in farmacia' }],
    ['We are done, thanks for watching', 'en', { text: 'We are done,' }],
    ['Done!! - Thanks for  watching - like and subscribe!', 'en', { text: 'Done' }],
    [
      "So don't forget to like and subscribe",
      'en',
      { text: 'So', removedArtifacts: ["don't forget to like and subscribe"] },
    ],
    ['Obrigado pela ajuda. Tchau.', 'pt', { text: 'Obrigado pela ajuda.' }],
    [
      `Hello.\n${JAPANESE}\nBye now.`,
      'en',
      { text: 'Hello.\nBye now.', reasons: ['script_mismatch'], artifactScore: 0.65 },
    ],
    [
      lines('thank you', 'thank you', 'thank you'),
      'en',
      {
        text: 'thank you',
        removedArtifacts: ['thank you', 'thank you'],
        ambiguousArtifactCount: 3,
        reasons: ['soft_ambiguous', 'soft_repeated'],
        artifactScore: 0.7,
      },
    ],
    [lines('A', '', 'Thanks for watching', '', 'B'), 'en', { text: 'A\n\nB' }],
    ['thank you for watching .', null, { text: '', drop: true }],
    ['. Thanks for watching', 'en', { text: '', drop: true }],
  ])('has its hallucinated text removed: %j', (text, languageCode, expected) => {
    // `drop: false` is the default for a row; rows that expect nothing to be left override it
    // through the spread.
    expect(sanitizeFullLiveTranscript(text, { languageCode })).toMatchObject({ drop: false, ...expected })
  })

  // Expected languages make their scripts acceptable whatever the tag says. Hebrew is still
  // removed where only "ja" is expected, and "auto" in the list does not admit Japanese.
  it.each([
    [JAPANESE, 'en', ['en-US', 'ja'], JAPANESE],
    ['내일 회의는 Zoom', 'en', ['ko'], '내일 회의는 Zoom'],
    ['Merci', 'ru', ['ru', 'fr'], 'Merci'],
    [`${JAPANESE}\nאני צריך את הקובץ`, 'en', ['ja'], JAPANESE],
    [JAPANESE, 'en', ['en', 'he', 'auto'], ''],
  ])('keeps %j, tagged %s, where %j are expected', (text, languageCode, expectedLanguages, expected) => {
    expect(sanitizeFullLiveTranscript(text, { languageCode, expectedLanguages }).text).toBe(expected)
  })

  // A row with one column expects its text back unchanged. The space before the last full stop
  // goes, but the one before ".NET" stays, because a letter follows that dot. "tchau" is a listed
  // phrase, yet too short to be cut from the end of a longer sentence.
  it.each([
    ['The quick brown fox  jumps over the .NET framework .', 'The quick brown fox jumps over the .NET framework.'],
    ['Obrigado pela ajuda tchau'],
    ['Can you add thank you at the end of the email?'],
    ['...hello there'],
  ])('keeps real speech: %j', (text, expected = text) => {
    // `toEqual` covers the whole result, so real speech must not leave even a low score or a
    // reason.
    expect(sanitizeFullLiveTranscript(text)).toEqual({
      text: expected,
      drop: false,
      removedArtifacts: [],
      artifactScore: 0,
      reasons: [],
      ambiguousArtifactCount: 0,
    })
  })
})
