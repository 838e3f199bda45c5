/*
 * Checks `guessTextLanguage` with one table of texts for scripts and word hints and another for
 * ties. The real lists from `languageHints` are used, so a change to a list can alter a result
 * here.
 */
import { expect, it } from 'vitest'
import { guessTextLanguage } from './textLanguageGuess'

// A single "э" turns the Bulgarian sentence into `ru`. In "дом xyz" three letters of each script
// tie, which sends the text to the Latin hints, where nothing scores.
it.each<[string | undefined, string | null]>([
  [undefined, null],
  ['', null],
  ['123, 45!', null],
  ['Καλημέρα', null],
  ['Xyz qwrt', null],
  ['Okay.', null],

  ['これは何ですか', 'ja'],
  ['你好吗', 'zh'],
  ['어디 가요', 'ko'],
  ['We met 김 yesterday, and that was it.', 'ko'],
  ['شما کجا هستید', 'ar'],
  ['आप कैसे हैं', 'hi'],

  ['Ты можешь мне сказать', 'ru'],
  ['Спасибо, посмотрю вечером.', 'ru'],
  ['Тому что мне сейчас объяснить человеческие или нет', 'ru'],
  ['Чи можеш ти мені допомогти', 'uk'],
  ['Какво правиш сега, къде си', 'bg'],
  ['Какво правиш сега, къде си, эх', 'ru'],
  ['дом xyz', null],

  ['Can you tell me what this is', 'en'],
  ['The first version works fine.', 'en'],
  ['Kannst du mir das bitte erklären', 'de'],
  ['GROẞ', 'de'],
  ['Czy możesz mi pomóc', 'pl'],
  ['C’est', 'fr'],
  ['don’t', null],
  ['Zij blijft bij mij', 'nl'],
  ['Jeg er femogtredive år og bor på Nørrebro', 'da'],
  ['İstanbul', 'tr'],
  ['ŞĞ', null],
])('detects %j as %j', (text, language) => {
  expect(guessTextLanguage(text)).toBe(language)
})

it.each([
  ['det er', 'da'],
  ['kan av', 'no'],
  ['a je to', 'cs'],
  ['para', 'es'],
  ['e', 'pt'],
  ['que', null],
  ['to', null],
  ["c'è", null],
])('resolves the tie in %j as %j', (text, language) => {
  expect(guessTextLanguage(text)).toBe(language)
})
