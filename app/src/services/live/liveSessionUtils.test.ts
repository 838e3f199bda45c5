/*
 * Checks the helpers that the live clients share, together with the term and language rules for
 * AssemblyAI and Soniox. Expected values are written out in full, so a changed order or limit
 * shows up here. The audio test pushes into one queue throughout with a limit of 8 bytes, so its
 * assertions depend on their order.
 */
import { expect, it } from 'vitest'
import { normalizeAssemblyAiKeyterms, normalizeAssemblyAiLanguageCodes } from './assemblyAi/assemblyAiSessionUtils'
import { enqueueBoundedLiveAudio, redactToken } from './liveSessionUtils'
import { normalizeSonioxGlossaryTerms } from './soniox/sonioxConfiguration'
import { isSonioxLanguageSupported, normalizeSonioxLanguageHints } from './soniox/sonioxLanguageSupport'

it('drops the oldest audio beyond the limit, but never a message', () => {
  const [a, b, c] = [4, 4, 8].map((bytes) => new Uint8Array(bytes)) as [Uint8Array, Uint8Array, Uint8Array]
  const queue: (Uint8Array<ArrayBuffer> | string)[] = ['start', a as Uint8Array<ArrayBuffer>, 'end']
  const push = (chunk: Uint8Array) => enqueueBoundedLiveAudio(queue, chunk as Uint8Array<ArrayBuffer>, 8)
  expect(push(b)).toEqual({ queuedAudioBytes: 8, droppedBytes: 0 })
  expect(push(c)).toEqual({ queuedAudioBytes: 8, droppedBytes: 8 })
  expect(queue).toEqual(['start', 'end', c])
  // Nine bytes exceed the limit on their own, so the new chunk goes too, after c: 8 + 9 = 17 bytes
  // dropped.
  expect(push(new Uint8Array(9))).toEqual({ queuedAudioBytes: 0, droppedBytes: 17 })
  expect(queue).toEqual(['start', 'end'])
})

it('hides the token in an address', () => {
  // `searchParams.set` percent-encodes the brackets, hence the decoding.
  expect(decodeURIComponent(redactToken('wss://speech.test/ws?a=1&token=secret'))).toBe(
    'wss://speech.test/ws?a=1&token=[redacted]',
  )
  expect(redactToken('wss://speech.test')).toBe('wss://speech.test')
})

it('sends each service only the languages it supports', () => {
  const codes = ['de-DE', 'EN', 'en_GB', 'auto', 'nb', 'fr', 'it', 'es', 'pt']
  expect(normalizeSonioxLanguageHints(codes)).toEqual(['de', 'en', 'fr', 'it', 'es'])
  expect(normalizeSonioxLanguageHints('de')).toEqual([])
  expect([isSonioxLanguageSupported('cy'), isSonioxLanguageSupported('nb')]).toEqual([true, false])
  expect(normalizeAssemblyAiLanguageCodes(['de-DE', 'en', 'de', '', null])).toEqual(['de', 'en'])
})

it("limits the terms to each service's maximum", () => {
  const terms = [' Ada  Lovelace ', 'Ada Lovelace', 'x', 'a'.repeat(50), 'b'.repeat(51), 'c'.repeat(81)]
  expect(normalizeAssemblyAiKeyterms(terms)).toEqual(['Ada Lovelace', 'a'.repeat(50)])
  expect(normalizeSonioxGlossaryTerms(terms)).toEqual(['Ada Lovelace', 'a'.repeat(50), 'b'.repeat(51)])

  // In the JSON a term costs its length plus two quotes and a comma. 118 terms make 9459
  // characters; another of 78 would add 81, but 'short' adds 8. A term that does not fit is
  // skipped, and later ones are still tried.
  const many = Array.from({ length: 500 }, (_, i) => String(i).padEnd(i < 10 ? 76 : i < 100 ? 77 : 78, '-'))
  const accepted = normalizeSonioxGlossaryTerms([...many, 'short'])
  expect(accepted).toEqual([...many.slice(0, 118), 'short'])
  expect(JSON.stringify({ terms: accepted.slice(0, 118) })).toHaveLength(9459)
})
