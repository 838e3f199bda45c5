/*
 * Checks the word counts and time savings with figures that can be worked out by hand. Typing is
 * taken as 42 words per minute, and speaking as 150 where no recorded time is known. Local history
 * and cloud rows are tested separately, as each finds its words, minutes and current day in its
 * own way.
 */
import { expect, it } from 'vitest'
import type { HistoryEntry } from '../../shared/historyEntry'
import { computeTimeSavedMinutes, insightsOfCloudRows, insightsOfHistory } from './timeSaved'
import { readUsageEntry } from './usageEntry'

it('saves no time when speaking took longer than typing would', () => {
  // 420 words take 10 minutes to type, less 4 spoken, which leaves 6. 42 words take 1 minute, less
  // 5, which is cut off at 0.
  expect([computeTimeSavedMinutes(420, 4), computeTimeSavedMinutes(42, 5)]).toEqual([6, 0])
})

const said = (words: number, fields: Partial<HistoryEntry> = {}) => ({
  timestamp: 1,
  text: 'word '.repeat(words),
  ...fields,
})

// Each word count is a power of two, so a total shows which entries were counted: 3 is 1 + 2, and
// 132 is 4 + 128. The entry without a mode counts as "bring-your-key".
it('counts only finished dictations of the current mode', () => {
  const history = [
    said(1),
    said(2, { serviceMode: 'bring-your-key', timestamp: Date.now() }),
    said(4, { serviceMode: 'cloud' }),
    said(8, { serviceMode: 'cloud', processedOn: 'device' }),
    said(16, { kind: 'file' }),
    said(32, { kind: 'context_action' }),
    said(64, { status: 'regenerating' }),
    said(128, { serviceMode: 'cloud', syncId: 'desktop-1', syncOrigin: 'desktop' }),
  ]
  expect(insightsOfHistory(history, 'bring-your-key')).toMatchObject({ totalWords: 3, wordsToday: 2 })
  expect(insightsOfHistory(history, 'cloud')).toMatchObject({ totalWords: 132, wordsToday: 0 })
})

// Typing all 2100 words takes 50 minutes. Speaking them takes 14 at the assumed speed, 21 by the
// two recorded entries, and 1 where only 100 words were recorded here. In the last case, 200
// minutes for 21,000 words are scaled down to 20.
it('compares all words with the recorded time, and those of today with an average speed', () => {
  const saved = (...usage: object[]) => {
    const entries = usage.map((figures) => readUsageEntry('key', figures))
    const history = [said(1680), said(420, { timestamp: Date.now() })]
    const { timeSavedMinutes, timeSavedTodayMinutes } = insightsOfHistory(history, 'bring-your-key', entries)
    expect(timeSavedTodayMinutes).toBeCloseTo(7.2)
    return timeSavedMinutes
  }
  expect(saved()).toBe(36)
  expect(saved({ totalWords: 1000, totalAudioSeconds: 600 }, { totalWords: 1100, totalAudioSeconds: 660 })).toBe(29)
  // Another computer dictated the rest.
  expect(saved({ totalWords: 100, totalAudioSeconds: 60 })).toBe(49)
  // The history was cleared since most of it was recorded.
  expect(saved({ totalWords: 21_000, totalAudioSeconds: 12_000 })).toBe(30)
})

// Together, 462 words take 11 minutes to type but took 13 to say, which alone would give 0. The
// total is raised to today's 6.
it('saves no more time today than in all', () => {
  const slow = { usage_day: '2026-03-01', words_today: 42, minutes_today: 9 }
  const fast = { usage_day: '2026-03-02', words_today: 420, minutes_today: 4 }
  expect(insightsOfCloudRows([slow, fast], '2026-03-02')).toMatchObject({
    timeSavedMinutes: 6,
    timeSavedTodayMinutes: 6,
  })
})
