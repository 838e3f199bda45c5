/*
 * Checks which findings send a dictation to the text model and which texts pass as clean. The
 * tables go through `decideLocalCleanup` with a language setting and a text, mostly in pairs on
 * either side of a rule. The last tests cover the languages with filler rules and the comparison
 * of two texts.
 */
import { expect, test } from 'vitest'
import { LOCAL_SPEECH_LANGUAGES } from '../shared/localSpeechLanguages'
import { changedWords, decideLocalCleanup, LOCAL_SKIP_LANGUAGES } from './localCleanupGate'

/**
 * `words(2, 5)` gives "w5 w6". Starting the second sentence at a later number keeps its words
 * distinct from the first.
 */
const words = (count: number, from = 0) => Array.from({ length: count }, (_, index) => `w${from + index}`).join(' ')

// The generated texts sit on the limits: 11 words without inner punctuation pass and 12 do not, 39
// words pass and 40 are long, a stretch of 25 passes and 26 runs on. Several findings are joined
// in the order in which the rules are listed.
test.each([
  ['en', 'Can you send me the file today?', 'clean_text'],
  ['en', 'I like it very much.', 'clean_text'],
  ['en', 'It went fine. Well. We left.', 'clean_text'],
  ['ru', 'У меня нет времени.', 'clean_text'],
  ['fr', 'La benne est vide.', 'clean_text'],
  ['en', 'It was, like, really late.', 'filler'],
  ['en', 'Well, that works.', 'filler'],
  ['en', 'It was late, so.', 'filler'],
  ['ru', 'Ну я приду позже.', 'filler'],
  ['de', 'Das ist ähhm fertig.', 'filler'],
  ['en', 'Das ist sozusagen fertig.', 'clean_text'],
  ['es', 'Creo que este... funciona.', 'filler,ellipsis'],
  ['auto', 'Okay.', 'language_unknown'],
  ['en', 'I was going to, I mean, we should ship it.', 'self_correction'],
  ['ru', 'Отправь этот договор, этот подписанный договор.', 'restart'],
  ['ru', 'Я я приду позже.', 'doubled_word'],
  ['en', 'Milk, bread, and cheese.', 'likely_list'],
  ['en', 'Hello Sam, the draft is ready, let me know.', 'likely_email'],
  ['en', 'Open docs slash index.', 'spoken_symbols'],
  ['ru', 'Открой Figma вечером.', 'mixed_scripts'],
  ['en', `${words(11)}.`, 'clean_text'],
  ['en', `${words(12)}.`, 'no_punctuation'],
  ['en', `${words(25)}. ${words(14, 25)}.`, 'clean_text'],
  ['en', `${words(25)}. ${words(15, 25)}.`, 'long_text'],
  ['en', `${words(26)}. Done.`, 'run_on'],
  ['en', `${'word and '.repeat(25)}done.`, 'long_text,no_punctuation,run_on'],
])('%s: "%s" is %s', (language, text, reason) => {
  expect(decideLocalCleanup(text, { language })).toMatchObject({ reason, run: reason !== 'clean_text' })
})

// Japanese is a known language but has no filler rules, so finding nothing there does not allow a
// skip.
test.each([
  ['auto', 'Спасибо, посмотрю вечером.', 'ru', true],
  ['auto', 'Okay.', null, false],
  ['ja', '明日会いましょう。', 'ja', false],
])('with the language %s, "%s" counts as %s and may skip: %s', (setting, text, language, maySkip) => {
  expect(decideLocalCleanup(text, { language: setting })).toMatchObject({ language, maySkip })
})

// Fails when a speech language is added without fillers, so that the gap is a deliberate choice.
test('every speech language but six has filler rules', () => {
  const without = LOCAL_SPEECH_LANGUAGES.filter((language) => !LOCAL_SKIP_LANGUAGES.has(language))
  expect(without).toEqual(['ar', 'hi', 'ja', 'ko', 'vi', 'zh'])
})

test('punctuation, case and layout are not changed words', () => {
  expect(changedWords('see you monday then', 'See you\n\nMonday, then.')).toBe(false)
  expect(changedWords('see you Monday', 'see you Tuesday')).toBe(true)
})
