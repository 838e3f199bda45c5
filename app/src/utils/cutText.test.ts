/*
 * Checks that `excerpt` keeps 120 units but drops an emoji that straddles the limit.
 */
import { expect, it } from 'vitest'
import { excerpt } from './cutText'

it('shortens a text between characters', () => {
  expect(excerpt('a'.repeat(120))).toHaveLength(120)
  expect(excerpt(`${'a'.repeat(119)}😀`)).toBe(`${'a'.repeat(119)}…`)
})
