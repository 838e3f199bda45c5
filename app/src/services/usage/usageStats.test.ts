/*
 * Records usage through the public functions and reads it back from a fresh page's storage, under
 * the account "ada". Together the tests follow a request from its raw figures, through the price
 * estimate and the per-key totals, to the stored entry and the event that announces it. They also
 * cover input that must leave the storage alone, damaged entries, and a storage that refuses to
 * write.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestPage, type TestPage } from '../../../testing/testPages'
import { setStorageNamespace } from '../settings/storageNamespace'
import { on } from '../windowEvents'
import {
  clearUsageStatsForFingerprint,
  fingerprintApiKey,
  getUsageEntries,
  recordApproximateTranscriptionUsage,
  recordCompletionUsage,
  replaceUsageStats,
} from './usageStats'

const apiKey = 'sk-secret'
let page: TestPage

beforeEach(() => {
  page = openTestPage({})
  setStorageNamespace('ada')
})

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

// Surrounding white space does not change the fingerprint, and a key of nothing but spaces counts
// as no key.
it.each([
  ['a', 'e40c292c'],
  [' foobar\n', 'bf9cf968'],
  ['  ', ''],
])('the fingerprint of %j is %j', (key, fingerprint) => {
  expect(fingerprintApiKey(key)).toBe(fingerprint)
})

// The negative count is read as 0 and the call without a model is filed under "unknown". That one
// costs 100 / 1000 × 0.015 = 0.0015 at the default price, which with 0.0006 makes 0.0021.
it('adds up text model calls per key and model, and never stores the key', () => {
  recordCompletionUsage({ apiKey, model: 'gpt-6-luna', promptTokens: 1000, completionTokens: 1000 })
  recordCompletionUsage({ apiKey, promptTokens: -5, completionTokens: 100 })
  expect(getUsageEntries()).toMatchObject([
    {
      totalTokens: 2100,
      totalApproximateTokens: 2100,
      totalCostUsd: 0.0021,
      interactions: 2,
      models: { 'gpt-6-luna': { costUsd: 0.0006, totalTokens: 2000 }, unknown: { costUsd: 0.0015, promptTokens: 0 } },
    },
  ])
  expect(page.localStorage.getItem('user-ada::usage_stats_v1')).not.toContain(apiKey)
})

// In order: a per-minute price ignores the tokens, and reported tokens replace the estimate; with
// a token price, the minutes are not charged; a given cost replaces the estimated one; a very
// short clip still counts as 1 token; a file part adds 30 × 2.5 = 75 tokens and half a minute's
// cost, but no dictation figures.
it.each([
  [
    { model: 'gpt-transcribe', durationSeconds: 90, promptTokens: 9, wordCount: 7 },
    { totalDictationMinutes: 1.5, totalApproximateTokens: 9, totalCostUsd: 0.00675, totalWords: 7, interactions: 1 },
  ],
  [
    { model: 'gemini-3.5-flash-lite', durationSeconds: 60, promptTokens: 1000 },
    { totalCostUsd: 0.0003, totalApproximateTokens: 1000 },
  ],
  [
    { promptTokens: 1000, costUsd: 0.5 },
    { totalCostUsd: 0.5, totalTokens: 1000 },
  ],
  [{ durationSeconds: 0.1 }, { totalApproximateTokens: 1 }],
  [
    { durationSeconds: 30, wordCount: 9, includeInDictationTotals: false },
    { totalApproximateTokens: 75, totalCostUsd: 0.0025, totalAudioSeconds: 0, totalWords: 0, interactions: 0 },
  ],
])('a transcription %j adds %j', (usage, totals) => {
  recordApproximateTranscriptionUsage({ apiKey, ...usage })
  expect(getUsageEntries()).toMatchObject([totals])
})

// Each of the first five calls stops at a different check: no fingerprint, no valid tokens, no
// figures at all, not a map, and no entry for the fingerprint. The last call shows that the
// listener does work.
it('changes and announces nothing without a key, usage or a map', () => {
  const changed = vi.fn()
  on('divediruz-usage-stats-updated', changed)
  recordCompletionUsage({ apiKey: ' ', promptTokens: 5 })
  recordCompletionUsage({ apiKey, promptTokens: Number.NaN })
  recordApproximateTranscriptionUsage({ apiKey })
  replaceUsageStats(undefined)
  clearUsageStatsForFingerprint('00000000')
  expect(changed).not.toHaveBeenCalled()
  recordCompletionUsage({ apiKey, promptTokens: 5 })
  expect(changed).toHaveBeenCalledOnce()
})

it('keeps counting on an entry with missing figures', () => {
  // The text in `totalWords` and the missing figures are read as 0, so counting goes on from
  // there: 10 + 1 tokens and 0 + 3 words. The empty model entry is filled with zeros.
  replaceUsageStats({ [fingerprintApiKey(apiKey)]: { totalTokens: 10, totalWords: 'many', models: { old: null } } })
  recordApproximateTranscriptionUsage({ apiKey, wordCount: 3, promptTokens: 1 })
  expect(getUsageEntries()).toMatchObject([{ totalTokens: 11, totalWords: 3, models: { old: { words: 0 } } }])
})

// The account is looked up on each read, so switching the namespace is enough to show the other
// account's empty statistics.
it('keeps accounts separate, and clears only the given key', () => {
  for (const key of [apiKey, 'other']) recordCompletionUsage({ apiKey: key, promptTokens: 5 })
  clearUsageStatsForFingerprint(fingerprintApiKey('other'))
  expect(getUsageEntries()).toMatchObject([{ fingerprint: fingerprintApiKey(apiKey) }])
  setStorageNamespace('grace')
  expect(getUsageEntries()).toEqual([])
})

it('does not fail a dictation when the storage is full', () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  // Replaced after the setup, so that the write made by recording is the one that fails. The error
  // is logged and not thrown, so the caller carries on.
  vi.spyOn(page.localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  recordCompletionUsage({ apiKey, promptTokens: 5 })
  expect(logged.mock.lastCall?.[0]).toBe('Failed to persist usage stats')
})
