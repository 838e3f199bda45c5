/*
 * Checks how text is taken from the shapes that message content can have.
 */
import { expect, it } from 'vitest'
import { extractAssistantText } from './languageModels'

it('reads message content given as a single value or as a list of parts', () => {
  // `null` and `{}` add an empty text instead of failing.
  const parts = ['a', null, { text: 'b' }, { type: 'output_text', output_text: 'c' }, { type: 'text', value: 'd' }, {}]
  expect(extractAssistantText({ content: parts })).toBe('abcd')
  expect(extractAssistantText({ content: { text: 'e' } })).toBe('e')
  expect(extractAssistantText(undefined)).toBe('')
})
