import { expect, it } from 'vitest'
import { createError, errorCode, errorMessage, errorReason } from './errors'

it.each<[thrown: unknown, code: string | undefined, message: string, reason: string]>([
  [createError('API_KEY_MISSING'), 'API_KEY_MISSING', 'API_KEY_MISSING', 'API_KEY_MISSING'],
  [createError('too-long', 'Too long', { code: 'other' }), 'too-long', 'Too long', 'too-long'],
  [new DOMException('Timed out', 'TimeoutError'), undefined, 'Timed out', 'Timed out'],
  [{ code: 'PGRST116', message: 'No rows' }, 'PGRST116', 'No rows', 'PGRST116'],
  ['plain text', undefined, 'plain text', 'plain text'],
  [new Error(), undefined, 'Error', 'UNKNOWN_ERROR'],
  [null, undefined, 'null', 'UNKNOWN_ERROR'],
])('reads %o', (thrown, code, message, reason) => {
  expect([errorCode(thrown), errorMessage(thrown), errorReason(thrown)]).toEqual([code, message, reason])
})
