/*
 * Checks which tab wins for a given query and hash, including the fallback to `basic`.
 */
import { expect, it } from 'vitest'
import { tabOfLocation } from './settingsTab'

it.each([
  ['?tab=interface', '', 'interface'],
  ['', '#account', 'account'],
  ['', '#/settings?tab=audio', 'audio'],
  ['?tab=other', '#audio', 'audio'],
  ['', '#interface', 'basic'],
])('opens %j %j on the %s tab', (search, hash, tab) => {
  expect(tabOfLocation({ search, hash })).toBe(tab)
})
