/*
 * Runs `sanitizePayload` on raw values and compares the results as JSON text. Each row of the
 * first table is cleaned once, then its expected payload is cleaned again and must come back
 * unchanged. The rows of the second table must give null.
 */
import { expect, it } from 'vitest'
import { MAX_ALIASES, MAX_HISTORY_TEXT_LENGTH, type SyncCategory, sanitizePayload } from './syncPayloads'

const entry = { id: 'Id-1', text: ' Two\n\nlines ', createdAt: 5 }
/**
 * `updatedAt` falls back to `createdAt`, and the untidy `text` stays as it is, because history
 * text is cut but not trimmed.
 */
const cleanEntry = { ...entry, updatedAt: 5, origin: 'unknown' }
const aliases = Array.from({ length: MAX_ALIASES + 1 }, (_, index) => `alias ${index}`)
const command = { trigger: 'Sign off', replacement: '' }
/**
 * An emoji takes two UTF-16 units, so after this text the limit falls between its halves and the
 * whole emoji must go.
 */
const longText = 'x'.repeat(MAX_HISTORY_TEXT_LENGTH - 1)

it.each<[string, SyncCategory, object, object]>([
  ['drops unknown members', 'glossary', { term: ' a \n b ', admin: true }, { term: 'a b' }],
  [
    'drops repeated and invalid aliases',
    'voice_command',
    { ...command, aliases: ['sign  OFF', 'Bye', 'bye', 7, ' ', 'Пока'] },
    { ...command, aliases: ['Bye', 'Пока'] },
  ],
  ['takes no aliases from a text', 'voice_command', { ...command, aliases: 'bye' }, { ...command, aliases: [] }],
  ['limits aliases', 'voice_command', { ...command, aliases }, { ...command, aliases: aliases.slice(0, -1) }],
  ['cuts a fact before an emoji', 'ask_memory', { fact: `${'x'.repeat(499)}😀` }, { fact: 'x'.repeat(499) }],
  ['cuts a fact at a space', 'ask_memory', { fact: `${'x'.repeat(499)} y` }, { fact: 'x'.repeat(499) }],
  ['cuts a long transcript', 'history', { ...entry, text: `${longText}😀` }, { ...cleanEntry, text: longText }],
  ['drops a foreign kind and mode', 'history', { ...entry, kind: 'file', serviceMode: 'local' }, cleanEntry],
  [
    'keeps a known kind and mode',
    'history',
    { ...entry, kind: 'context_action', serviceMode: 'cloud', origin: 'o'.repeat(25), updatedAt: 9 },
    { ...entry, updatedAt: 9, origin: 'o'.repeat(20), serviceMode: 'cloud', kind: 'context_action' },
  ],
])('cleaning %s, and a second time changes nothing', (_name, category, raw, payload) => {
  // JSON text also shows the order of the members, which `payloadFingerprint` depends on.
  expect(JSON.stringify(sanitizePayload(category, raw))).toBe(JSON.stringify(payload))
  expect(JSON.stringify(sanitizePayload(category, payload))).toBe(JSON.stringify(payload))
})

// `constructor` is inherited by plain objects, so a simple lookup in `cleaners` would find a
// function; the own-property check refuses it. The time 1e300 is finite but above 8.64e15.
it.each<[string, unknown]>([
  ['glossary', null],
  ['glossary', { term: '   ' }],
  ['replacement', { trigger: 'a', replacement: 5 }],
  ['ask_memory', { fact: ['a'] }],
  ['history', { ...entry, createdAt: 0 }],
  ['history', { ...entry, createdAt: 'nope' }],
  ['history', { ...entry, createdAt: 1e300 }],
  ['constructor', { term: 'a' }],
])('%s refuses %j', (category, raw) => {
  expect(sanitizePayload(category as SyncCategory, raw)).toBeNull()
})
