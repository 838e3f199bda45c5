/*
 * Checks what the two upload functions send to a test cloud and how they interpret its answers.
 * Each test sets an answer first, then makes the call and inspects either the recorded request or
 * the rejected error. The cases cover form fields, failures disguised as successes, time limits
 * and retry delays. A new test cloud is opened for every test, and mocks and stubbed globals are
 * undone afterwards.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openTestCloud } from '../../../testing/testCloud'
import { transcribeFileChunkWithCloud, transcribeWithSupabase } from './cloudRunTranscription'

let cloud: ReturnType<typeof openTestCloud>
beforeEach(() => {
  cloud = openTestCloud()
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

const clip = new Blob(['sound'], { type: 'audio/webm' })

it('uploads a recording with its metadata', async () => {
  // The debug data reports a prompt length of 3 but no client length, which counts as 0. The
  // difference triggers the mismatch warning expected at the end.
  cloud.answer({ text: '"Hello"', debug: { promptLength: 3, clientRequestId: 'r1' } })
  const answer = await transcribeWithSupabase(clip, {
    duration: 3.25,
    prompt: 'Be kind.',
    clientPromptLength: Number.NaN,
  })
  expect(answer.text).toBe('"Hello"')
  const { audio, ...fields } = cloud.requests[0]?.body ?? {}
  // "blob" is the name that FormData gives to a Blob appended without a file name; "sound" is 5
  // bytes long.
  expect(audio).toMatchObject({ name: 'blob', type: 'audio/webm', size: 5 })
  expect(fields).toEqual({
    duration: '3.25',
    styleMode: 'default',
    language: 'auto',
    agentMode: 'false',
    rawPrompt: 'false',
    clientPromptPresent: 'false',
    clientPromptLength: '0',
    prompt: 'Be kind.',
  })
  // The platform must set this header itself, because it contains the boundary of the multipart
  // body.
  expect(cloud.requests[0]?.headers).not.toHaveProperty('Content-Type')
  expect(console.warn).toHaveBeenCalledWith(expect.stringContaining('mismatch detected for reqId=r1'))
})

it('uploads a file part with the preceding text', async () => {
  cloud.answer({ text: '' })
  await transcribeFileChunkWithCloud(clip, {
    previousText: 'and then',
    durationSeconds: 60,
    fileJobId: 7,
    verbatim: true,
  })
  const { audio, ...fields } = cloud.requests[0]?.body ?? {}
  expect(audio).toMatchObject({ name: 'chunk.wav' })
  const expected = {
    duration: '60',
    sourceLanguage: 'auto',
    previousText: 'and then',
    fileJobId: '7',
    verbatim: 'true',
  }
  expect(fields).toEqual(expected)
})

it('takes an answer without a text for a failure, but not one with an empty text', async () => {
  cloud.answer({ error: 'The model is overloaded' })
  await expect(transcribeWithSupabase(clip)).rejects.toThrow('The model is overloaded')
  cloud.answer({ text: '' })
  expect((await transcribeWithSupabase(clip)).text).toBe('')
})

// Status 200 passes the ok check and fails for lack of a text, while 413 fails at once. Both must
// end in the same message.
it.each([200, 413])("does not show the page of a proxy as the failure's message (status %i)", async (status) => {
  cloud.answer('<html>Request Entity Too Large</html>', { status })
  await expect(transcribeWithSupabase(clip)).rejects.toMatchObject({ message: 'Transcription failed', status })
})

it('gives a longer recording more time', async () => {
  const timeout = vi.spyOn(AbortSignal, 'timeout')
  for (const bytes of [60_000, 7_200_000]) {
    cloud.answer({ text: '' })
    await transcribeWithSupabase(new Blob([new Uint8Array(bytes)]))
  }
  expect(timeout.mock.calls).toEqual([[123_000], [480_000]])
})

// The "0" falls through to the body, where 2.9 is rounded down to 2. A date does not parse as a
// number, and a delay given as a string in the body is ignored.
it.each([
  ['30', {}, 30],
  ['0', { retryAfter: 2.9 }, 2],
  ['Wed, 21 Oct 2026 07:28:00 GMT', {}, undefined],
  [undefined, { retryAfter: '5' }, undefined],
])('reads the retry delay from the header %s and the body %j', async (header, body, retryAfter) => {
  const headers: Record<string, string> = header ? { 'Retry-After': header } : {}
  cloud.answer({ ...body, error: 'Busy', message: 'Later' }, { status: 429, headers })
  await expect(transcribeWithSupabase(clip)).rejects.toMatchObject({ status: 429, message: 'Busy', retryAfter })
})
