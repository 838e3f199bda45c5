/*
 * Exercises language detection, number rewriting and the development switch through the module's
 * exported functions. The config module is replaced by one mutable object, so a test can change
 * the runtime flag and watch the switch react. That object and the storage stub are shared state,
 * so cleanup after each test puts both back.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { detectItnLanguage, isLocalItnEnabled, LOCAL_ITN_DEV_KEY, normalizeLocalInverseText } from '.'

/**
 * Vitest lifts the mock call above the imports, so the object its factory returns must be created
 * that early too.
 */
const config = vi.hoisted(() => ({ IS_DEVELOPMENT_RUNTIME: true }))
vi.mock('../../services/config', () => config)

afterEach(() => {
  config.IS_DEVELOPMENT_RUNTIME = true
  vi.unstubAllGlobals()
})

test.each([
  ['ru', 'Мне тридцать пять лет'],
  ['uk', 'Мені тридцять пʼять років'],
  ['en', 'I am thirty five and this is it'],
  ['en', 'Hello there, how are you?'],
  ['de', 'Ich bin fünfunddreißig und das ist gut'],
  ['fr', 'J’ai trente-cinq ans et je suis là'],
  ['es', 'Tengo treinta y cinco años y vivo en España'],
  ['nl', 'Ik ben vijfendertig jaar en ik woon in Utrecht'],
  ['da', 'Jeg er femogtredive år og bor på Nørrebro'],
  ['pl', 'Mam trzydzieści pięć lat i mieszkam w Łodzi'],
  [null, 'Ho trentacinque anni e sono qui.'],
])('"auto" detects %s', (language, text) => {
  expect(detectItnLanguage(text, 'auto')).toBe(language)
})

test('takes "once" for a number only where the language is sure to be Spanish, or before a unit', () => {
  const text = 'She visited Los Angeles once, in June.'
  expect(normalizeLocalInverseText(text, 'auto')).toBe(text)
  expect(normalizeLocalInverseText('Tengo once años y vivo en Madrid.', 'auto')).toContain('11 años')
  // Naming the language selects the lexicon where "once" is a plain 11, so it converts here
  // although no unit follows.
  expect(normalizeLocalInverseText('Son las once.', 'es')).toBe('Son las 11.')
})

test('leaves the text unchanged for an unsupported language code', () => {
  expect(normalizeLocalInverseText('Ho trentacinque anni.', 'it')).toBe('Ho trentacinque anni.')
  // Codes match by exact case: "EN" finds no rules, although the text is a valid English 25.
  expect(normalizeLocalInverseText('twenty five', 'EN')).toBe('twenty five')
  expect(normalizeLocalInverseText('', 'ru')).toBe('')
})

// The samples contain words that can also be numbers, ordinals or months ("second", "march",
// "primero"), and tabs, double spaces and CRLF that must survive exactly.
test.each([
  ['en', '“Oh, I see.”\tWe may march on;  for a second\u00a0nobody moved…\r\n\r\nRight?'],
  ['de', 'Wir achten darauf – „halt ein!“, rief er – und bitten um Verständnis.'],
  ['fr', 'Rien de neuf : l’une parle, l’autre se tait, et la première s’en va.'],
  ['es', '¿Por qué no vienes primero a casa? La otra vez fue una pena.'],
  ['nl', 'Geef acht: een huis, en de eerste de beste deur stond open.'],
  ['da', 'Den anden dag kom han ud til os, og det første han sagde var tak.'],
  ['pl', 'Po pierwsze, drugi raz tego nie zrobię; jedno jest pewne.'],
  ['ru', 'Один раз она нашла другой путь; первое время семью это радовало.'],
  ['uk', 'Мій друг прийшов із сім’єю, і перше слово було за ним.'],
])('%s: sentences without numbers are unchanged', (language, text) => {
  expect(normalizeLocalInverseText(text, language)).toBe(text)
})

test('a number never spans a line or paragraph break', () => {
  // On one line the first two words would make 25. "three" stays a word because the "thirty" that
  // could make it a time is in another paragraph.
  expect(normalizeLocalInverseText('twenty\nfive\n\nat three\n\nthirty', 'en')).toBe('20\nfive\n\nat three\n\n30')
  expect(normalizeLocalInverseText('um drei Uhr dreißig\r\nund los', 'de')).toBe('um 3:30 Uhr\r\nund los')
})

test('a development build can turn the normalisation off', () => {
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null })
  expect(isLocalItnEnabled()).toBe(true)
  stored.set(LOCAL_ITN_DEV_KEY, 'true')
  expect(isLocalItnEnabled()).toBe(true)
  stored.set(LOCAL_ITN_DEV_KEY, '1')
  expect(isLocalItnEnabled()).toBe(false)
  // The stored "1" is still there, but outside development it is not even read.
  config.IS_DEVELOPMENT_RUNTIME = false
  expect(isLocalItnEnabled()).toBe(true)
})

test('the normalisation stays on when storage cannot be read', () => {
  // Reading a property of undefined throws, which exercises the catch branch.
  vi.stubGlobal('localStorage', undefined)
  expect(isLocalItnEnabled()).toBe(true)
})
