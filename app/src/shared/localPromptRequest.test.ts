/*
 * Pins the exact messages of a rewrite request and the error code of each refused input.
 */
import { expect, test } from 'vitest'
import { buildLocalPromptRequest } from './localPromptRequest'

// Trimming serves only the check for emptiness, so the outer spaces and the line break must reach
// the model.
test('sends the instruction and the text unchanged, and nothing else', () => {
  expect(buildLocalPromptRequest(' hello \n', ' Be brief. ')).toEqual({
    messages: [
      { role: 'system', content: ' Be brief. ' },
      { role: 'user', content: ' hello \n' },
    ],
    maxTokens: 2048,
  })
})

test('accepts texts of exactly the maximum length', () => {
  expect(() => buildLocalPromptRequest('a'.repeat(24_000), 'b'.repeat(8000))).not.toThrow()
})

// Blankness is checked before length: 9,000 spaces are over the limit of 8,000, yet the code is
// "local-prompt-empty". An object with a `length` must fail as well, because only strings count as
// text.
test.each([
  ['a blank text', ' \n', 'Be brief.', 'local-prompt-empty'],
  ['an instruction that is not a string', 'hello', { length: 1 }, 'local-prompt-empty'],
  ['a long but blank instruction', 'hello', ' '.repeat(9000), 'local-prompt-empty'],
  ['a long instruction', 'hello', 'b'.repeat(8001), 'local-prompt-too-long'],
  ['a long text', 'a'.repeat(24_001), 'Be brief.', 'local-prompt-too-long'],
])('refuses %s', (_, text, prompt, code) => {
  expect(() => buildLocalPromptRequest(text, prompt)).toThrow(expect.objectContaining({ code, message: code }))
})
