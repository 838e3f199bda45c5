/*
 * Checks which versions are announced on a device and which rows become release notes. The storage
 * is a single variable, so a second read sees what the first one saved, as after a restart.
 */
import { expect, it } from 'vitest'
import {
  normalizeReleaseVersion,
  readWhatsNewState,
  selectChangelogEntries,
  shouldAnnounceRelease,
} from './whatsNewState'

it.each([
  [' v1.0.39 ', '1.0.39'],
  ['V01.2.03', '1.2.3'],
  ['1.0', null],
  ['1.0.39-beta.1', null],
  [null, null],
])('the version %j reads as %j', (value, version) => {
  expect(normalizeReleaseVersion(value)).toBe(version)
})

// The last record is valid JSON, but one unreadable version is enough to discard all of it.
it.each([null, '{bad json', '{"baselineVersion":"1.0.0","seenThroughVersion":"x"}'])(
  'a stored %j is a first run, and only a later version is announced',
  (initial) => {
    let stored = initial
    const storage = { getItem: () => stored, setItem: (_key: string, value: string) => (stored = value) }
    expect(shouldAnnounceRelease(readWhatsNewState(storage, '1.0.9'), '1.0.9')).toBe(false)
    // The first read stored 1.0.9 as seen. Now 1.0.10 is running and counts as later, because
    // parts are compared as numbers, while 1.0.8 does not.
    const afterUpdate = readWhatsNewState(storage, '1.0.10')
    expect(['1.0.8', '1.0.10'].map((version) => shouldAnnounceRelease(afterUpdate, version))).toEqual([false, true])
  },
)

const row = (release_version: string, fields = {}) => ({
  id: release_version,
  release_version,
  date: '2026-10-18',
  title: 'Title',
  is_published: true,
  ...fields,
})
/**
 * The day is fixed to the date of the rows, so 2026-10-19 below is always tomorrow.
 */
const select = (rows: unknown[], exact = false) =>
  selectChangelogEntries(rows, '1.0.39', { exact, today: '2026-10-18' })

it('shows only complete, published notes up to the installed version, newest first', () => {
  const hidden = [{ is_published: false }, { date: '2026-10-19' }, { date: null }, { title: ' ' }]
  const rows = [null, row('1.0.9'), row('v1.0.39'), row('1.0.40'), row('bad'), row('1.0.10')]
  rows.push(...hidden.map((fields) => row('1.0.39', fields)))
  expect(select(rows).map(({ version }) => version)).toEqual(['1.0.39', '1.0.10', '1.0.9'])
  expect(select(rows, true).map(({ id }) => id)).toEqual(['v1.0.39'])
})

it('keeps only the text fields of a note', () => {
  // Only texts that are not blank survive in the details. Markup is kept letter by letter, since
  // it is meant to be shown as text.
  const odd = row('1.0.1', { type: 'unknown', summary: null, details: [null, {}, ' ', '<b>bold</b>'] })
  expect(select([odd])).toMatchObject([{ type: 'update', summary: '', details: ['<b>bold</b>'] }])
})
