import { expect, it } from 'vitest'
import type { HistoryEntry } from '../../shared/historyEntry'
import { computeTimeSavedMinutes, insightsOfHistory } from './timeSaved'

it('saves no time when speaking took longer than typing would', () => {
  expect([computeTimeSavedMinutes(420, 4), computeTimeSavedMinutes(42, 5)]).toEqual([6, 0])
})

const said = (words: number, fields: Partial<HistoryEntry> = {}) => ({
  timestamp: 1,
  text: 'word '.repeat(words),
  ...fields,
})

it('counts only finished dictations of the current mode and this computer', () => {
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
  expect(insightsOfHistory(history, 'cloud')).toMatchObject({ totalWords: 4, wordsToday: 0 })
})

it('estimates the time spent speaking where none was recorded', () => {
  const saved = (spokenMinutes?: number) =>
    insightsOfHistory([said(2100)], 'bring-your-key', spokenMinutes).timeSavedMinutes
  expect([saved(), saved(20)]).toEqual([36, 30])
})

it('saves no more time today than in all', () => {
  const history = [said(420, { timestamp: Date.now() })]
  expect(insightsOfHistory(history, 'bring-your-key', 9)).toMatchObject({
    timeSavedMinutes: 1,
    timeSavedTodayMinutes: 1,
  })
})
