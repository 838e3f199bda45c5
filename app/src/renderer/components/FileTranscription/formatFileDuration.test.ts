/*
 * Checks how durations are written for negative, rounded and long input.
 */
import { expect, it } from 'vitest'
import { formatFileDuration } from './formatFileDuration'

it.each([
  [-3, '0s'],
  [59.4, '59s'],
  [59.5, '1m 00s'],
  [7205, '120m 05s'],
])('writes %d seconds as %s', (seconds, text) => {
  expect(formatFileDuration(seconds)).toBe(text)
})
