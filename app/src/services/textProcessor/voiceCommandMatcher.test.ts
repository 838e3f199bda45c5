/*
 * Runs replaceVoiceCommands over one shared table of commands and aliases, then calls the helpers
 * for alias lists and phrase keys directly. A replaced text must also raise the flag, and an
 * unmatched one must come back unchanged without it.
 */
import { expect, it } from 'vitest'
import { normalizeCommandAliases, normalizeTriggerKey, replaceVoiceCommands } from './voiceCommandMatcher'

const LINK = 'https://example.org/trial'
/**
 * Stored texts are inserted literally, so $& and $1 must survive, although String.replace would
 * expand them in a replacement string. The phrases with ( and + rely on escaping in the pattern,
 * and ' - ' has an empty key, so it is never searched for.
 */
const commands = {
  'trial lesson link': LINK,
  email: 'ada@example.org',
  'work email': 'ada@work.example.org',
  'my work': 'what I do',
  signature: 'Best, email',
  'price list': '$100 / $& / $1',
  '(open': 'X',
  'c++ file': 'main.cpp',
  ' - ': 'never',
  'шаблон ответа': 'Здравствуйте!\n\nСпасибо за письмо.',
  'iş adresim': 'Büyükdere Caddesi 1',
  'new line': '',
}
/**
 * The alias 'signature' loses to the main phrase of that name, and 'old phrase' is not read
 * because no command is called 'gone'.
 */
const aliases = {
  'trial lesson link': ['probestunde-link', 'ссылка на пробный урок', 'signature'],
  gone: ['old phrase'],
}

it.each([
  ['Book here: trial lesson link', `Book here: ${LINK}`],
  ['Trial-Lesson_Link!', `${LINK}!`],
  ['trial  lesson\u2011link, please', `${LINK}, please`],
  ['trial\nlesson link', LINK],
  ['Hier: Probestunde Link', `Hier: ${LINK}`],
  ['Вот ссылка на пробный урок.', `Вот ${LINK}.`],
  ['Вставь Шаблон-Ответа', 'Вставь Здравствуйте!\n\nСпасибо за письмо.'],
  ['İş adresim budur', 'Büyükdere Caddesi 1 budur'],
  ['text (open', 'text X'],
  ['Open the C++ file', 'Open the main.cpp'],
  ['the price list', 'the $100 / $& / $1'],
  ['one new line two', 'one  two'],
  // The earliest match wins, then the longest. Inserted text is not searched again.
  ['to the work email', 'to the ada@work.example.org'],
  ['to my work email', 'to what I do ada@example.org'],
  ['signature', 'Best, email'],
])('replaces the phrase in %j', (text, expected) => {
  expect(replaceVoiceCommands(text, commands, aliases)).toMatchObject({
    text: expected,
    hasVoiceCommandReplacements: true,
  })
})

// The accent in the last phrase is a separate character and must stay so: without a match the
// given text is returned, not its NFC form.
it.each(['check your emails', 'Hier: Probestunden-Link', 'шаблоны ответа', 'old phrase', 'cafe\u0301 - bar', ''])(
  'keeps %j as it is',
  (text) => {
    expect(replaceVoiceCommands(text, commands, aliases)).toMatchObject({ text, hasVoiceCommandReplacements: false })
  },
)

it('drops empty and duplicate aliases', () => {
  const phrases = [' Probestunde Link ', '', null, 'probestunde-link', 'Trial Lesson Link', 'ссылка']
  expect(normalizeCommandAliases(phrases, 'trial lesson link')).toEqual(['Probestunde Link', 'ссылка'])
  expect(normalizeCommandAliases('no list')).toEqual([])
  expect(normalizeTriggerKey('  Trial-Lesson__Link ')).toBe('trial lesson link')
})
