/*
 * Checks how raw errors are split into a kind and a detail, and which errors count as a cancel.
 */
import { expect, it } from 'vitest'
import { isCancel, parseModelDownloadError } from './modelDownloadError'

/**
 * Imitates the prefix that Electron adds when a handler called over IPC rejects.
 */
const wrapped = (text: string) => new Error(`Error invoking remote method 'local-llm:download-model': ${text}`)

// An unknown code becomes 'other' but still loses its prefix. A known code in the middle of the
// text does not count.
it.each([
  [wrapped('Error: download-disk: not enough disk space'), { kind: 'disk', detail: 'not enough disk space' }],
  ['download-unpinned: no digest', { kind: 'unpinned', detail: 'no digest' }],
  ['download-unheard:  of', { kind: 'other', detail: 'of' }],
  [wrapped('Error: tar said download-disk: no'), { kind: 'other', detail: 'tar said download-disk: no' }],
  [' ', undefined],
  [undefined, undefined],
])('reads %s', (error, expected) => {
  expect(parseModelDownloadError(error)).toEqual(expected)
})

// The second text contains "ABORTED" too, but its code makes it a network failure.
it('does not mistake an aborted connection for a cancel', () => {
  expect(isCancel(wrapped('AbortError: This operation was aborted'))).toBe(true)
  expect(isCancel(wrapped('Error: download-network: net::ERR_CONNECTION_ABORTED'))).toBe(false)
})
