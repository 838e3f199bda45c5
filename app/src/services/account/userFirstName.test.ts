/*
 * Tests how first names are cleaned, derived from account data and kept on the device. The tables
 * cover the two functions that only compute a name; the last test runs saving and resolving
 * together on a test page without a backend.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { openTestPage } from '../../../testing/testPages'
import { deriveFirstName, normalizeFirstName } from './profileName'
import { getCachedFirstName, resolveFirstName, saveFirstName } from './userFirstName'

afterEach(() => vi.unstubAllGlobals())

it.each([
  ['  ada lovelace', 'Ada'],
  ['ADA', 'Ada'],
  ['McKenzie', 'McKenzie'],
  ['Анна-Мария', 'Анна-Мария'],
  ['d’arcy', 'D’arcy'],
  ['zoe\u0308', 'Zoë'],
  ['a', null],
  ['a'.repeat(31), null],
  ['ada@example.com', null],
  ['-ada', null],
  [undefined, null],
])('normalises %j to %j', (value, name) => expect(normalizeFirstName(value)).toBe(name))

// A saved name wins over metadata, and metadata over the email. Unusable metadata, such as "?" or
// the number 7, is passed over for the next source.
it.each([
  [{ savedName: 'Ada', metadata: { given_name: 'Grace' }, email: 'mary.s@example.com' }, 'Ada', 'profile'],
  [{ metadata: { given_name: '?', full_name: 'grace hopper' }, email: 'mary.s@example.com' }, 'Grace', 'google'],
  [{ metadata: { name: 7 }, email: 'Mary_Somerville+news@example.com' }, 'Mary', 'email'],
])('derives a name from %j', (known, name, source) => expect(deriveFirstName(known)).toEqual({ name, source }))

// For example, `adalovelace` has no separator, `a.lovelace` starts with a single letter, and the
// dot in `ada+first.last` comes only after the plus sign.
it.each(['info', 'support.team', 'adalovelace', 'a.lovelace', 'user123.x', 'ada+first.last'])(
  'takes no name from %s@example.com',
  (localPart) => expect(deriveFirstName({ email: `${localPart}@example.com` })).toBeNull(),
)

it('suggests a name without a backend, and keeps it only when it is saved', async () => {
  const page = openTestPage()
  expect(await resolveFirstName({ email: 'ada.lovelace@example.com' })).toEqual({ name: 'Ada', source: 'email' })
  expect(getCachedFirstName()).toBeNull()

  saveFirstName('grace')
  expect(await resolveFirstName({ email: 'ada.lovelace@example.com' })).toEqual({ name: 'Grace', source: 'profile' })
  saveFirstName('')
  expect(page.localStorage.length).toBe(0)
  // Only the two saves raise an event; resolving a name raises none.
  expect(page.raised.map(([, detail]) => detail)).toEqual([{ name: 'Grace' }, { name: null }])
})
