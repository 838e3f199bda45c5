/*
 * Checks the unit boundary, rounding and the dash; the British locale is stubbed because number
 * formatting reads navigator.languages.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { formatByteSize } from './formatByteSize'

beforeEach(() => vi.stubGlobal('navigator', { languages: ['en-GB'] }))
afterEach(() => vi.unstubAllGlobals())

it.each([
  [1024 ** 3, '1.0 GB'],
  [1024 ** 3 - 1, '1024 MB'],
  [475_271_763, '453 MB'],
  [undefined, '—'],
])('writes %s bytes as %s', (bytes, text) => {
  expect(formatByteSize(bytes)).toBe(text)
})
