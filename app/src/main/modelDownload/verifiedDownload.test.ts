/*
 * Runs the downloader against scripted sources in memory and compares the requests made, the bytes
 * left on disk and the error or progress reported. `download` gives each host a list of answers;
 * its fake fetch reads the first byte asked for from the Range header, records `host@from` and
 * plays the host's next answer. The destination and the two logs are shared variables that are
 * renewed before each test. The last group skips the downloader and drives the partial file
 * directly on a disk that runs full.
 */
import { createHash, randomBytes } from 'node:crypto'
import { appendFileSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, describe, expect, it } from 'vitest'
import { smallDisk, temporaryFolder } from '../../../testing/localModels'
import { isLinux } from '../../../testing/platform'
import type { DownloadProgress } from '../../shared/localModels'
import { readPartial } from './partialFile'
import { downloadVerifiedFile, type VerifiedDownload } from './verifiedDownload'

/**
 * Must stay 40 bytes long: `ranged`, `WRONG` and the expected progress all have that length
 * written out.
 */
const FILE = Buffer.from('The forty bytes of a very small model ..')
const digestOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

/** One response of a source, given the first byte that was asked for. */
type Answer = (from: number) => Response | Promise<Response>

/**
 * Delivers all bytes as one chunk; the next read then finds the end, an error, or a promise that
 * never settles.
 */
function sending(bytes: Buffer, then: 'ends' | 'breaks' | 'stalls', init?: ResponseInit): Response {
  const chunks = [bytes]
  const pull = (controller: ReadableStreamDefaultController) => {
    if (chunks.length) controller.enqueue(chunks.pop())
    else if (then === 'ends') controller.close()
    else if (then === 'breaks') controller.error(new Error('connection reset'))
    else return new Promise<void>(() => {})
  }
  // With a high water mark of 0 the stream pulls only when a reader is waiting, so a break comes
  // on the read after the one that got the bytes.
  return new Response(new ReadableStream({ pull }, { highWaterMark: 0 }), init)
}

/**
 * A request from byte 0 gets a plain 200. From 25 the answer is a 206 with `bytes 25-39/40`.
 */
const ranged = (from: number) => (from ? { status: 206, headers: { 'Content-Range': `bytes ${from}-39/40` } } : {})
const good: Answer = (from) => sending(FILE.subarray(from), 'ends', ranged(from))
/**
 * `end` is an offset in the file, not a length: `breaksAt(20)` sends 20 bytes when asked from 0,
 * and an empty chunk before the break when asked from 20.
 */
const breaksAt =
  (end: number): Answer =>
  (from) =>
    sending(FILE.subarray(from, end), 'breaks', ranged(from))
const stallsAt =
  (end: number): Answer =>
  (from) =>
    sending(FILE.subarray(from, end), 'stalls', ranged(from))
/**
 * Disregards the offset and answers 200, like a server without Range support.
 */
const whole =
  (bytes: Buffer, then: 'ends' | 'breaks' = 'ends'): Answer =>
  () =>
    sending(bytes, then)
const status =
  (status: number): Answer =>
  () =>
    new Response('', { status })
const silent: Answer = () => new Promise(() => {})
/**
 * Claims to start at byte 3 whatever was asked for, so a request from 10 gets a range that does
 * not fit.
 */
const wrongRange: Answer = () => sending(FILE, 'ends', ranged(3))
/**
 * The right length with the wrong content, so that only the digest can tell it from the real file.
 */
const WRONG = Buffer.alloc(40, 'x')

let destination: string
let requests: string[]
let reports: DownloadProgress[]

beforeEach(() => {
  destination = path.join(temporaryFolder(), 'model.part')
  requests = []
  reports = []
})

/** Each source gives its responses in turn, and then repeats the last. */
function download(sources: Record<string, Answer[]>, options: Partial<VerifiedDownload> = {}) {
  // The lists are copied because `shift` below would otherwise empty the arrays of the test
  // tables.
  const left = new Map(Object.entries(sources).map(([host, answers]) => [host, [...answers]]))
  // `options` is spread last, so a test can replace any of these values, including `onProgress`.
  return downloadVerifiedFile({
    urls: Object.keys(sources).map((host) => `https://${host}/model`),
    ...{ destination, sizeBytes: FILE.length, sha256: digestOf(FILE), retryDelayMs: 0 },
    onProgress: (progress) => reports.push(progress),
    log() {},
    async fetchImpl(url, { headers }) {
      const { host } = new URL(url)
      // Without a Range header the pattern finds nothing and the offset is 0; `bytes=20-` gives
      // 20.
      const from = Number(/^bytes=(\d+)-$/.exec(new Headers(headers).get('Range') ?? '')?.[1] ?? 0)
      requests.push(`${host}@${from}`)
      const answers = left.get(host) ?? []
      // The last answer is never removed, so a source with a single answer can be asked any number
      // of times.
      return ((answers.length > 1 ? answers.shift() : answers[0]) as Answer)(from)
    },
    ...options,
  })
}

// The columns are the title, the partial file on disk, the sources and the expected requests in
// order. In the last row the first attempt gets to byte 20 and resets the count of fruitless
// attempts. The three requests from 20 get no further, which uses up the default of three, and b
// continues from 20.
it.each<[string, Buffer | undefined, Record<string, Answer[]>, string]>([
  ['takes one request from a good source', undefined, { a: [good], b: [good] }, 'a@0'],
  ['resumes after a broken connection', undefined, { a: [breaksAt(20), good] }, 'a@0 a@20'],
  ['resumes the partial file of an earlier run', FILE.subarray(0, 10), { a: [good] }, 'a@10'],
  ['verifies a complete partial file without a request', FILE, { a: [good] }, ''],
  ['starts over when the partial file is too large', Buffer.alloc(41), { a: [good] }, 'a@0'],
  ['does not double the file when Range is ignored', FILE.subarray(0, 10), { a: [whole(FILE)] }, 'a@10'],
  ['starts over after a 416', FILE.subarray(0, 10), { a: [status(416), good] }, 'a@10 a@0'],
  ['starts over after another range', FILE.subarray(0, 10), { a: [wrongRange, good] }, 'a@10 a@0'],
  ['leaves a source that refuses at once', undefined, { a: [status(403)], b: [good] }, 'a@0 b@0'],
  ['tries a busy source again', undefined, { a: [status(503), status(429), good] }, 'a@0 a@0 a@0'],
  ['starts clean after wrong bytes', undefined, { a: [whole(WRONG)], b: [good] }, 'a@0 b@0'],
  ['continues on the next source', undefined, { a: [breaksAt(25), status(404)], b: [good] }, 'a@0 a@25 b@25'],
  [
    'stays with a source for as long as it gets further',
    undefined,
    { a: [...[5, 10, 15, 20].map(breaksAt), good], b: [good] },
    'a@0 a@5 a@10 a@15 a@20',
  ],
  [
    'leaves a source that ignores Range and always breaks at the same place',
    undefined,
    { a: [whole(FILE.subarray(0, 20), 'breaks')], b: [good] },
    'a@0 a@20 a@20 a@20 b@20',
  ],
])('%s', async (_title, partial, sources, expected) => {
  // Without partial bytes no file exists at all, which the downloader must treat like an empty
  // one.
  if (partial) writeFileSync(destination, partial)
  const { url } = await download(sources)
  expect(requests.join(' ')).toBe(expected)
  // Hosts are one letter long, so the first character of the last request names the source that
  // finished. With no request at all, the complete file is credited to the first source, a.
  expect(url).toBe(`https://${requests.at(-1)?.[0] ?? 'a'}/model`)
  expect(readFileSync(destination)).toEqual(FILE)
  expect(reports.at(-1)).toEqual({ phase: 'verifying', receivedBytes: 40, totalBytes: 40 })
})

// The last column is the number of correct bytes that must remain. The last failure decides the
// kind of error: when a sends 41 bytes and b then breaks at 15, the result is a network error, and
// the 15 bytes kept are all from b.
it.each<[string, Record<string, Answer[]>, RegExp, number]>([
  ['wrong bytes', { a: [whole(WRONG)] }, /^download-mismatch: .*\(a: checksum or size mismatch\)\.$/, 0],
  ['a file one byte short', { a: [whole(FILE.subarray(1))] }, /^download-mismatch: /, 0],
  ['a file twice as long', { a: [whole(Buffer.concat([FILE, FILE]))] }, /^download-mismatch: .*larger than/, 0],
  [
    'sources that all break',
    { a: [breaksAt(12)], b: [status(500)] },
    /^download-network: .* 12 bytes kept .*b: HTTP 500/,
    12,
  ],
  ['too many bytes, then a break', { a: [whole(Buffer.alloc(41))], b: [breaksAt(15)] }, /^download-network: /, 15],
  ['no source', {}, /^No download source for this model\.$/, 0],
])('fails on %s', async (_title, sources, message, keptBytes) => {
  // With no source the download fails before it touches the disk, so the file must already exist
  // to be read below.
  writeFileSync(destination, '')
  await expect(download(sources)).rejects.toThrow(message)
  expect(readFileSync(destination)).toEqual(FILE.subarray(0, keptBytes))
})

it('abandons a source that never responds and one that stops sending, each after one try', async () => {
  // All 30 bytes come from b. A stall ends a source after one request, although three attempts are
  // the default.
  await expect(download({ a: [silent], b: [stallsAt(30)] }, { stallTimeoutMs: 1000 })).rejects.toThrow(
    'download-network: download failed on every source; 30 bytes kept for resume (a: no data for 1 s; b: no data for 1 s).',
  )
  expect(requests).toEqual(['a@0', 'b@0'])
})

describe('a cancel', () => {
  // The tests compare by identity, so the download must reject with this very object and not wrap
  // it.
  const reason = new Error('aborted by the user')

  it.each<[string, Answer, () => boolean]>([
    ['while no answer comes', silent, () => requests.length > 0],
    ['while the body stalls', stallsAt(30), () => readFileSync(destination).length === 30],
    ['during the pause between attempts', status(503), () => requests.length > 0],
  ])('ends the download %s', async (_title, answer, isThere) => {
    const controller = new AbortController()
    // The pause of ten minutes far outlasts the test, which can pass only if the abort cuts the
    // pause short. Source b would succeed, so the request list also proves that a cancel does not
    // move on to it.
    const running = download({ a: [answer], b: [good] }, { signal: controller.signal, retryDelayMs: 600_000 })
    // An abort before this point could be caught by the check at the start of the download, and
    // the intended state would never be tested.
    await expect.poll(isThere).toBe(true)
    controller.abort(reason)
    await expect(running).rejects.toBe(reason)
    expect(requests).toEqual(['a@0'])
  })

  it('still counts when it comes during the verification', async () => {
    const controller = new AbortController()
    // Aborts from inside the progress call, when all bytes have arrived and are correct. Only a
    // check after that report can still reject.
    const onProgress = ({ phase }: DownloadProgress) => phase === 'verifying' && controller.abort(reason)
    await expect(download({ a: [good] }, { signal: controller.signal, onProgress })).rejects.toBe(reason)
  })
})

describe.runIf(isLinux)('on a disk that fills up', () => {
  it('never counts a chunk of which only a part was written', async () => {
    const disk = await smallDisk(64)
    const [file, filler] = [path.join(disk, 'model.part'), path.join(disk, 'filler')]
    const [first, second] = [randomBytes(10_000), randomBytes(30_000)]
    // Leaves room for the first chunk of 10,000 bytes but not for the second of 30,000.
    writeFileSync(filler, Buffer.alloc(40 * 1024))
    const partial = await readPartial(file, 40_000)
    let open = await partial.openForAppending()
    await open.append(first)
    await expect(open.append(second)).rejects.toMatchObject({ code: 'ENOSPC' })
    await open.close()
    expect(partial.received).toBe(10_000)

    rmSync(filler)
    // Lengthens the tail of uncounted bytes. Reopening must cut the file back to 10,000 bytes, or
    // the remains could reach past the end of the second chunk.
    appendFileSync(file, Buffer.alloc(20_000, 'x'))
    open = await partial.openForAppending()
    await open.append(second)
    await open.close()
    expect(digestOf(readFileSync(file))).toBe(digestOf(Buffer.concat([first, second])))
    // The running digest must match too: had the failed chunk been hashed, its bytes would now be
    // in it twice.
    expect(partial.digest()).toBe(digestOf(readFileSync(file)))
  })
})
