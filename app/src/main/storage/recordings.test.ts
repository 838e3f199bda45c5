/*
 * Runs createRecordings against real files under the system's temporary directory. Each test gets
 * a fresh parent, while the recordings folder inside it is left for the first save to create. That
 * lets the tests cover a missing folder without extra setup, and the whole parent is deleted
 * afterwards.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { createRecordings, MAX_RECORDING_BYTES } from './recordings'

let parent: string
let folder: string
let recordings: ReturnType<typeof createRecordings>

beforeEach(() => {
  parent = mkdtempSync(path.join(os.tmpdir(), 'recordings-'))
  folder = path.join(parent, 'audio')
  recordings = createRecordings(() => folder)
})
afterEach(() => rmSync(parent, { recursive: true }))

const sound = Uint8Array.of(1, 2, 3, 4)

describe('a recording', () => {
  // The last two inputs view part of a larger buffer, so saving must respect the view's offset and
  // length. The 16-bit sample 2 becomes the bytes 2, 0 in little-endian order.
  it.each([
    ['an array buffer', sound.buffer, [1, 2, 3, 4]],
    ['a part of a buffer', sound.subarray(1, 3), [2, 3]],
    ['samples', new Int16Array([1, 2]).subarray(1), [2, 0]],
  ])('saved from %s loads unchanged until it is deleted', async (_case, audio, expected) => {
    expect(await recordings.save(audio, 1700000000000)).toBe(path.join(folder, 'transcript-1700000000000.webm'))
    expect([...((await recordings.load('1700000000000')) ?? [])]).toEqual(expected)
    await recordings.remove(1700000000000)
    // A second removal finds no file and must still resolve.
    await recordings.remove(1700000000000)
    expect(await recordings.load(1700000000000)).toBeUndefined()
  })

  it('stays in its folder, whatever name a page passes', async () => {
    expect(await recordings.save(sound, '../../x')).toBe(path.join(folder, 'transcript-x.webm'))
    await expect(recordings.remove('///')).rejects.toThrow('Empty or invalid timestamp')
    await expect(recordings.load({})).rejects.toThrow('Invalid timestamp type')
  })

  // Audio is checked before its source, so the last two rows pass valid sound to reach their own
  // error.
  it.each([
    ['NO_AUDIO_DATA', undefined, {}],
    ['NO_AUDIO_DATA', 'text', {}],
    ['EMPTY_AUDIO_BUFFER', new ArrayBuffer(0), {}],
    ['AUDIO_TOO_LARGE', new ArrayBuffer(MAX_RECORDING_BYTES + 1), {}],
    ['UNSUPPORTED_MIME_TYPE', sound, { mimeType: 'video/webm' }],
    ['UNSUPPORTED_FILE_EXTENSION', sound, { filePath: '/a/b.txt' }],
  ])('is refused with %s', async (code, audio, source) => {
    await expect(recordings.save(audio, 1, source)).rejects.toThrow(code)
  })

  it('is accepted at the maximum size, and from a file of a known type', async () => {
    await recordings.save(new ArrayBuffer(MAX_RECORDING_BYTES), 1, { mimeType: 'AUDIO/WebM; codecs=opus' })
    await recordings.save(sound, 1, { filePath: 'C:\\talk.MP3' })
  })
})

it.each([
  ['60 without a number', 65, undefined, 60],
  ['never fewer than 10', 12, 5, 10],
  ['as many as asked for', 30, 20, 20],
])('keeps the newest recordings: %s', async (_case, count, wanted, kept) => {
  // Timestamps start at 995 so that they gain a digit at 1000, where sorting names as text would
  // go wrong. With 12 files and 5 wanted, the minimum of 10 applies: 995 and 996 go, and 997 is
  // the oldest left.
  for (let i = 0; i < count; i++) await recordings.save(sound, 995 + i)
  expect(await recordings.keepNewest(wanted)).toHaveLength(count - kept)
  const times = readdirSync(folder).map((name) => Number(name.replace(/\D/g, '')))
  expect(Math.min(...times)).toBe(995 + count - kept)
})

it('deletes all recordings, and succeeds when the folder is missing', async () => {
  expect(await recordings.keepNewest()).toEqual([])
  await recordings.removeAll()
  await recordings.save(sound, 1)
  await recordings.removeAll()
  expect(readdirSync(parent)).toEqual([])
})
