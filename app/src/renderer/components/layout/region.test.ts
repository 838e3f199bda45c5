/*
 * Checks that case and outer spaces don't matter and that `eur` alone is no match.
 */
import { expect, it } from 'vitest'
import { isEuRegion } from './region'

it.each([
  ['eu', true],
  [' EU ', true],
  ['eu-west', true],
  ['European', true],
  ['eur', false],
  ['us', false],
  ['global', false],
  ['', false],
])('treats "%s" as a European region: %s', (region, isInEu) => {
  expect(isEuRegion(region)).toBe(isInEu)
})
