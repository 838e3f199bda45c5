/** The application's queue on the real storage and History. Only decoding and the three recognisers are replaced. */

import { createHash } from 'node:crypto'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createHistoryBridge } from '../../../testing/historyBridge'
import { openTestPage, type TestPage } from '../../../testing/testPages'
import { patiently } from '../../../testing/testRealTime'
import { createError } from '../../shared/errors'
import type { HistoryEntry } from '../../shared/historyEntry'
import { decodeToMono } from '../audio/decodeToMono'
import { transcribeFileChunkWithCloud } from '../cloud/cloudRunTranscription'
import { setProviderMode } from '../providers'
import { getFileRun, getSavedFileQueue } from '../settings/fileTranscriptionSettings'
import {
  deleteTranscriptionHistoryItem,
  getTranscriptionHistory,
  updateTranscriptionHistoryEntry,
} from '../settings/historySettings'
import { setStorageNamespace, storageClearNamespace } from '../settings/storageNamespace'
import { cancelFileTranscription, transcribeAudioFile } from '../whisperClient'
import { raise } from '../windowEvents'
import { getSourceHash } from './fileHistory'
import type { fileQueue } from './fileQueue'

vi.mock('../audio/decodeToMono')
vi.mock('../cloud/cloudRunTranscription')
vi.mock('../whisperClient', () => ({ transcribeAudioFile: vi.fn(), cancelFileTranscription: vi.fn() }))
// Every file has two parts.
vi.mock('./audioPlan', async (original) => ({
  ...(await original<object>()),
  // The ranges are 0 to 8000 and 8000 to 16000, which together cover the 16,000 samples of
  // DECODED. The rest of the module stays real, including the silence check.
  planChunks: () => [0, 8000].map((start) => ({ start, end: start + 8000 })),
}))

const decode = vi.mocked(decodeToMono)
const upload = vi.mocked(transcribeFileChunkWithCloud)
const sendWithOwnKey = vi.mocked(transcribeAudioFile)
const transcribeRecording = vi.fn()
const read = vi.fn()
/**
 * The samples are not zero because the real silence check would reject a file without speech. The
 * duration is independent of the sample count, and its fraction shows the rounding in History:
 * 61.4 becomes 61.
 */
const DECODED = { samples: new Float32Array(16_000).fill(0.3), durationSeconds: 61.4 }

let page: TestPage
let queue: typeof fileQueue
let disk: Map<string, File>
/**
 * Goes into the import path of each load. A repeated path would return the cached module and with
 * it the old queue.
 */
let loads = 0
let windowLife: AbortController

/** A new queue on the same storage. The old one receives no more events. */
async function loadQueue() {
  windowLife?.abort()
  windowLife = new AbortController()
  const { signal } = windowLife
  // Ties every listener added through the page to the current signal, so the abort in the next
  // load removes them together. It has to be in place before the import, or listeners added while
  // the module loads would escape it.
  page.addEventListener = (name, listener) =>
    EventTarget.prototype.addEventListener.call(page, name, listener, { signal })
  const module = await import(/* @vite-ignore */ `./fileQueue.ts?load=${++loads}`)
  queue = module.fileQueue
  // Reads the saved page back, so a test sees the list as it is after a restart.
  await queue.restore()
}

async function reload() {
  // A hash that arrived later would make the old queue save its page again.
  await vi.waitUntil(() => queue.getItems().every(({ sourceHash }) => sourceHash), patiently)
  await loadQueue()
}

/**
 * By default the content is the name, so different names also give different hashes. With the
 * fixed modification time, the fingerprint depends on name and size alone: "a" gives `a:1:1000`.
 * The path on the disk ends in .mp3 although the file's own name does not.
 */
function fileNamed(name: string, content = name, folder = '/music'): File {
  const file = new File([content], name, { lastModified: 1000 })
  disk.set(`${folder}/${name}.mp3`, file)
  return file
}
const addFiles = (...names: string[]) => queue.add(names.map((name) => fileNamed(name)))

/** Holds back the mock's next answer. `reached` settles when it has been asked. */
function hold<Answer>(mock: { mockImplementationOnce(implementation: () => Promise<Answer>): unknown }) {
  // Does nothing until the mock has been called, so a test awaits `reached` before it releases the
  // answer.
  let release: (answer: Answer) => void = () => {}
  const reached = new Promise<void>((onReached) => {
    mock.mockImplementationOnce(() => {
      onReached()
      return new Promise((resolve) => {
        release = resolve
      })
    })
  })
  // The wrapper looks up `release` when it is called. Returning the variable itself would hand out
  // the empty function from above.
  return { reached, release: (answer: Answer) => release(answer) }
}

/**
 * Queues two answers that are used up in the order of the calls: the next part succeeds and the
 * one after it fails. Several calls line up behind each other, and later uploads fall back to the
 * default answer.
 */
const failSecondPart = () =>
  upload.mockResolvedValueOnce({ text: 'First.' }).mockRejectedValueOnce(new TypeError('Failed to fetch'))
/**
 * Fails the test at once when no file has this name, so callers need no check for a missing item.
 */
const item = (name: string) => queue.getItems().find((item) => item.name === name) ?? expect.unreachable(name)
const statuses = () => queue.getItems().map(({ name, status }) => `${name} ${status}`)
/**
 * Takes what stands between the first and second hyphen of each request id, which is the part's
 * position counted from 1. Repeated uploads stay in the list, so it shows what was sent again.
 */
const sentParts = () => upload.mock.calls.map(([, part]) => String(part?.clientRequestId).split('-')[1])

beforeEach(async () => {
  // Also drops one-time answers that an earlier test queued but never used. The defaults therefore
  // have to be set again below.
  vi.resetAllMocks()
  vi.spyOn(console, 'log').mockReturnValue()
  // History entries are keyed by their time, and these files finish within a millisecond.
  let clock = 1_800_000_000_000
  // Each call moves the clock on by one millisecond, so no two entries share a timestamp.
  vi.spyOn(Date, 'now').mockImplementation(() => ++clock)
  disk = new Map()
  const histories = new Map<string, HistoryEntry[]>()
  page = openTestPage({
    desktopAPI: {
      ...createHistoryBridge(histories),
      localAsr: { transcribeRecording },
      fileSource: {
        // Finds the path by the identity of the File object, not by its name. An object that is
        // not on the disk gets an empty path.
        getPath: (file: File) => [...disk].find(([, lying]) => lying === file)?.[0] ?? '',
        stat: async (path: string) => ({ exists: disk.has(path), size: disk.get(path)?.size }),
        read,
      },
    },
  })
  // A random namespace keeps the saved queues, runs and settings of one test out of the next.
  setStorageNamespace(crypto.randomUUID())
  // In pieces of two bytes.
  read.mockImplementation(async (path, start) => {
    // Reading "waiting", seven bytes, takes several calls, so the queue has to put the pieces
    // together in order. A path that is gone gives null.
    const piece = disk.get(path)?.slice(start, start + 2)
    return piece ? piece.arrayBuffer() : null
  })
  // These answers hold for every call that has no one-time answer queued before it.
  decode.mockResolvedValue(DECODED)
  upload.mockResolvedValue({ text: 'Part.' })
  transcribeRecording.mockResolvedValue({ text: 'on the device' })
  sendWithOwnKey.mockResolvedValue('With my key.')
  // Comes last because loading and restoring the queue already use the page, the storage namespace
  // and the mocks.
  await loadQueue()
})
afterEach(() => {
  // Empties the queue while the page still exists. Some tests leave a run waiting for an answer
  // that never comes, and removing its file ends that run's place in the list.
  for (const { id } of queue.getItems()) queue.remove(id)
  vi.unstubAllGlobals()
})

describe('running', () => {
  it('takes each file once, one at a time, including one that is added meanwhile', async () => {
    // `add` returns how many files it took. The second "a" has the same fingerprint as the first,
    // and "b" is already waiting in the second call.
    expect([addFiles('a', 'b', 'a'), addFiles('b')]).toEqual([2, 0])
    // Only the first part of "a" is held; every later upload gets the default answer. That leaves
    // time to change the list in the middle of a run.
    const part = hold(upload)
    const finished = queue.start()
    await part.reached
    addFiles('c')
    // Clearing during a run removes neither the running file nor those queued behind it, as the
    // next check shows.
    queue.clearAll()
    expect(statuses()).toEqual(['a transcribing', 'b queued', 'c queued'])
    expect(item('a').progress).toMatchObject({ done: 0, total: 2, partStartedAt: expect.any(Number) })

    part.release({ text: 'Late' })
    await finished
    // "Late" has no full stop, so the next part follows after a space, while "Part." ends a
    // sentence and is followed by a blank line. The entries are in the order in which the files
    // finished.
    expect(getTranscriptionHistory().map(({ file, text }) => [file?.name, text])).toEqual([
      ['a', 'Late Part.'],
      ['b', 'Part.\n\nPart.'],
      ['c', 'Part.\n\nPart.'],
    ])
  })

  it.each([
    ['cloud', { provider: 'cloud', verbatim: true, durationSeconds: 61 }],
    ['local', { provider: 'local', verbatim: true, durationSeconds: 61 }],
    ['bring-your-key', { provider: 'byok' }],
  ])('records a file of the mode %s in History', async (serviceMode, details) => {
    setProviderMode(serviceMode)
    queue.setVerbatim(true)
    addFiles('a')
    await queue.start()
    const [entry] = getTranscriptionHistory()
    expect(entry).toMatchObject({
      kind: 'file',
      status: 'completed',
      serviceMode,
      timestamp: item('a').historyTimestamp,
    })
    // The strict comparison also fails on a key that is present but undefined, so an own-key entry
    // must leave out the mode and the duration entirely. The hashed text is the size followed by
    // the content: one byte, then "a", gives "1a".
    expect(entry?.file).toStrictEqual({
      name: 'a',
      sourceHash: createHash('sha256').update('1a').digest('hex'),
      ...details,
    })
    expect(upload.mock.calls.length > 0).toBe(serviceMode === 'cloud')
  })

  it('goes on after a failure, and continues the failed file after its last finished part', async () => {
    addFiles('a', 'b')
    failSecondPart()
    await queue.start()
    expect(item('a')).toMatchObject({ status: 'failed', error: 'unreachable', resume: { done: 1, total: 2 } })
    expect(item('b').status).toBe('done')

    await queue.retry(item('a').id)
    expect(item('a')).toMatchObject({ status: 'done', transcript: 'First.\n\nPart.' })
    // The first four are both parts of "a" and both parts of "b". The last is the retry of "a",
    // which sends only the part that had failed.
    expect(sentParts()).toEqual(['1', '2', '1', '2', '2'])
    // The saved run is removed once the file is complete, so a later run cannot pick up its old
    // parts.
    expect(getFileRun(item('a').fingerprint)).toBeNull()
  })

  it('keeps no audio of failed files, but the parts of all, also beyond the ten saved runs', async () => {
    const names = [...'abcdefghijkl']
    addFiles(...names)
    // Each of the twelve files takes two of the queued answers, so all of them end with one
    // finished part.
    for (const _ of names) failSecondPart()
    await queue.start()
    // Later failures have pushed the first file's run out of storage. Its retry can therefore only
    // continue from the parts that the queue itself still holds.
    expect(getFileRun(item('a').fingerprint)).toBeNull()
    decode.mockClear()
    upload.mockClear()

    await queue.retry(item('l').id)
    await queue.retry(item('a').id)
    // Both files are decoded again, which shows that their samples were not kept, yet each sends
    // only its second part.
    expect(decode).toHaveBeenCalledTimes(2)
    expect(sentParts()).toEqual(['2', '2'])
    expect(item('a').transcript).toBe('First.\n\nPart.')
  })

  it('sends a file that came back empty again on Retry', async () => {
    addFiles('a')
    upload.mockRejectedValueOnce(new TypeError('Failed to fetch'))
    await queue.start()
    expect(item('a').errorDetails).toBe('Failed to fetch')
    // A blank text and an answer without any text both count as nothing. There is then no resume
    // state, because continuing would find both parts finished and send nothing; the next retry
    // sends both again.
    upload.mockResolvedValueOnce({ text: ' ' }).mockResolvedValueOnce({})
    await queue.retry(item('a').id)
    expect(item('a')).toMatchObject({ status: 'failed', error: 'empty', errorDetails: '', resume: null })
    await queue.retry(item('a').id)
    expect(item('a').transcript).toBe('Part.\n\nPart.')
  })

  it('does not blame the microphone for a file that is too short', async () => {
    setProviderMode('bring-your-key')
    sendWithOwnKey.mockRejectedValue(createError('audio_too_short', 'Audio file is too short.'))
    addFiles('a')
    await queue.start()
    // The code of the failure decides the kind shown, and the message written for recordings is
    // dropped.
    expect(item('a')).toMatchObject({ error: 'silent', errorDetails: '' })
  })

  // The wrapper that the desktop bridge puts around a message is cut off. A failure with a kind of
  // its own shows no details, while an unknown one keeps the recogniser's words.
  it.each([
    [new Error("Error invoking remote method 'local-asr:x': Error: The worker exited"), 'other', 'The worker exited'],
    [new Error("Error invoking remote method 'local-asr:x': Error: It is not installed"), 'speechModelMissing', ''],
  ])("keeps the recogniser's words beside the kind of the failure: %s", async (failure, error, errorDetails) => {
    setProviderMode('local')
    transcribeRecording.mockRejectedValue(failure)
    addFiles('a')
    await queue.start()
    expect(item('a')).toMatchObject({ error, errorDetails })
  })
})

describe('stopping', () => {
  it('keeps the finished part and starts no further file', async () => {
    addFiles('a', 'b')
    const part = hold(upload)
    const finished = queue.start()
    await part.reached
    queue.stop()
    // The answer arrives after Stop and is still kept, since that part was already sent. "b" goes
    // back to ready instead of stopped because it had not begun.
    part.release({ text: 'First.' })
    await finished
    expect(statuses()).toEqual(['a stopped', 'b ready'])
    expect(item('a')).toMatchObject({ error: '', resume: { done: 1, total: 2 } })
  })

  it('shows the finished parts when Stop comes while a continued file is being prepared', async () => {
    addFiles('a')
    failSecondPart()
    await queue.start()
    await reload()
    // Stops the queue from inside the decoder and then fails with the signal's reason, as an
    // aborted decoder would. No job exists yet at that point, so the progress shown has to come
    // from the saved run.
    decode.mockImplementationOnce(async (_, { signal } = {}) => {
      queue.stop()
      throw signal?.reason
    })
    await queue.start()
    expect(item('a')).toMatchObject({ status: 'stopped', resume: { done: 1, total: 2 } })
  })

  it('sends nothing when Stop comes during the History check', async () => {
    addFiles('a')
    const finished = queue.start()
    // Called without waiting, so the run has not got beyond its first asynchronous step. The file
    // stays ready, not stopped, because its transcription never began.
    queue.stop()
    await finished
    expect(statuses()).toEqual(['a ready'])
    expect(decode).not.toHaveBeenCalled()
  })

  it('goes on with the next file when the running one is removed', async () => {
    addFiles('a', 'b')
    const decoding = hold(decode)
    const finished = queue.start()
    await decoding.reached
    queue.remove(item('a').id)
    // The decoder still delivers its samples for the removed file. The two parts sent afterwards
    // belong to "b".
    decoding.release(DECODED)
    await finished
    expect(statuses()).toEqual(['b done'])
    expect(sentParts()).toEqual(['1', '2'])
  })

  it('does not use the own key when Stop comes while a restored file is being read', async () => {
    setProviderMode('bring-your-key')
    addFiles('a')
    // After the reload the queue has no File object any more and has to read the file from the
    // disk, which opens the gap that this test stops in.
    await reload()
    const reading = hold(read)
    const finished = queue.start()
    await reading.reached
    queue.stop()
    reading.release(new Uint8Array(1))
    await finished
    expect(statuses()).toEqual(['a stopped'])
    expect(sendWithOwnKey).not.toHaveBeenCalled()
  })

  it.each([
    ['this window', () => setProviderMode('cloud')],
    ['another window', () => page.localStorage.setItem('vudedir-device-provider-mode', 'cloud')],
  ])('uploads nothing when %s leaves Local mode during the decoding', async (_, switchToCloud) => {
    setProviderMode('local')
    addFiles('a', 'b')
    const decoding = hold(decode)
    const finished = queue.start()
    await decoding.reached
    // The samples arrive after the switch, so the mode has to be checked again between decoding
    // and sending. Otherwise a file chosen for the device would go to the cloud.
    switchToCloud()
    decoding.release(DECODED)
    await finished
    expect(statuses()).toEqual(['a stopped', 'b ready'])
    expect(upload).not.toHaveBeenCalled()
  })

  it('decodes nothing and keeps the saved parts when Local mode is left while a restored file is being read', async () => {
    setProviderMode('local')
    addFiles('a')
    transcribeRecording.mockResolvedValueOnce({ text: 'First.' }).mockRejectedValueOnce(new Error('Stopped'))
    await queue.start()
    await reload()
    // The first run has already decoded the file once. Without this the last check would count
    // that call.
    decode.mockClear()
    const reading = hold(read)
    const finished = queue.start()
    await reading.reached
    setProviderMode('cloud')
    reading.release(new Uint8Array(1))
    await finished
    expect(statuses()).toEqual(['a stopped'])
    // The change of mode stops the run but leaves the saved parts as they were, so the file can go
    // on once Local mode returns.
    expect(getFileRun(item('a').fingerprint)?.chunkTexts).toEqual(['First.', null])
    expect(decode).not.toHaveBeenCalled()
  })

  it('uploads nothing when Local mode is left during the History check', async () => {
    setProviderMode('local')
    addFiles('a')
    const finished = queue.start()
    // The mode changes before the run has passed its first asynchronous step, so the file returns
    // to ready and not to stopped.
    setProviderMode('cloud')
    await finished
    expect(statuses()).toEqual(['a ready'])
    expect(upload).not.toHaveBeenCalled()
  })

  it('keeps the parts that were transcribed on the device out of a later run in the cloud', async () => {
    setProviderMode('local')
    addFiles('a')
    transcribeRecording.mockResolvedValueOnce({ text: 'A secret.' }).mockRejectedValueOnce(new Error('Stopped'))
    await queue.start()
    setProviderMode('cloud')
    await queue.retry(item('a').id)
    // The text before a part is sent along as context. The empty first value shows that the cloud
    // run starts from the beginning, and the second shows that its context comes from the cloud's
    // own first part.
    expect(upload.mock.calls.map(([, part]) => part?.previousText)).toEqual(['', 'Part.'])
    expect(getTranscriptionHistory()).toMatchObject([{ serviceMode: 'cloud', text: 'Part.\n\nPart.' }])
  })

  it('cancels an own-key run when the service mode changes', async () => {
    setProviderMode('bring-your-key')
    addFiles('a')
    const call = hold(sendWithOwnKey)
    // Not awaited, because the held call is never released and the run would not end.
    void queue.start()
    await call.reached
    // Setting the mode that is already active must not cancel the run; only a real change does.
    setProviderMode('bring-your-key')
    expect(cancelFileTranscription).not.toHaveBeenCalled()
    setProviderMode('local')
    expect(cancelFileTranscription).toHaveBeenCalled()
  })
})

describe('after a reload', () => {
  it('shows finished files from History, runs waiting ones from the disk and recovers a moved one', async () => {
    addFiles('edited', 'deleted')
    await queue.start()
    addFiles('moved', 'replaced', 'waiting')
    updateTranscriptionHistoryEntry(item('edited').historyTimestamp ?? 0, { text: 'Edited.' })
    // A finished file takes its text from History after a reload, so without an entry there is
    // nothing to show and it leaves the list.
    deleteTranscriptionHistoryItem(item('deleted').historyTimestamp ?? 0)
    disk.delete('/music/moved.mp3')
    // Same path, name and modification time, but 17 bytes where the queue remembers 8. The size is
    // what tells the two apart.
    fileNamed('replaced', 'Another recording')

    await reload()
    await queue.start()
    expect(statuses()).toEqual(['edited done', 'moved failed', 'replaced failed', 'waiting done'])
    // Compares the whole content, so a wrong order or a lost piece of the two-byte reads would
    // show here.
    expect(await decode.mock.lastCall?.[0].text()).toBe('waiting')
    expect(item('edited').transcript).toBe('Edited.')
    for (const name of ['moved', 'replaced']) {
      await queue.retry(item(name).id)
      expect(item(name).error).toBe('missing')
    }

    // Name, size and time are the same, so the file is recognised and takes its old place, second
    // in the list, with the new path. It counts as added although an item for it was already
    // there.
    expect(queue.add([fileNamed('moved', 'moved', '/elsewhere')])).toBe(1)
    expect(getSavedFileQueue()[1]).toMatchObject({ path: '/elsewhere/moved.mp3', status: 'ready' })
    await queue.start()
    expect(item('moved').status).toBe('done')
    queue.clearAll()
    expect(getSavedFileQueue()).toEqual([])
  })

  it('has forgotten the files that cannot be read back, of which it refused those that are neither audio nor video', async () => {
    const files = { 'notes.txt': 'text/plain', 'book.m4b': 'audio/mp4', 'talk.OGG': 'application/ogg' }
    // These paths are set directly, without the .mp3 that the helper adds, so each file keeps its
    // real extension.
    for (const [name, type] of Object.entries(files)) disk.set(`/music/${name}`, new File([name], name, { type }))
    queue.add([...disk.values()])
    expect(statuses()).toEqual(['notes.txt failed', 'book.m4b ready', 'talk.OGG ready'])
    expect(item('notes.txt').error).toBe('unreadable')

    await reload()
    // "book.m4b" was accepted but is not restored, while the upper-case extension of "talk.OGG"
    // makes no difference.
    expect(statuses()).toEqual(['talk.OGG ready'])
  })

  it('continues a failed file under its job id and in its first mode, for one day', async () => {
    queue.setVerbatim(true)
    addFiles('a')
    failSecondPart()
    await queue.start()
    // The sum is worked out first, and then only the next reading of the clock, the one for the
    // lookup below, is a day later. The lookup finds the run too old but leaves it in storage, so
    // the reload with the normal clock can still continue it.
    vi.mocked(Date.now).mockReturnValueOnce(Date.now() + 24 * 3600_000)
    expect(getFileRun(item('a').fingerprint)).toBeNull()

    await reload()
    expect(item('a')).toMatchObject({ status: 'ready', resume: { done: 1, total: 2 } })
    await queue.start()
    expect(sentParts()).toEqual(['1', '2', '2'])
    const { fileJobId } = upload.mock.calls[0]?.[1] ?? {}
    // The continued part carries the job id of the very first upload and the text of the part
    // saved before the reload.
    expect(upload.mock.lastCall?.[1]).toMatchObject({ fileJobId, verbatim: true, previousText: 'First.' })
  })
})

describe('History', () => {
  // Runs after the outer setup. Each test starts with one entry for "a" in History, an empty list
  // and no recorded uploads.
  beforeEach(async () => {
    addFiles('a')
    await queue.start()
    queue.clearFinished()
    upload.mockClear()
  })

  it('shows a known recording under any name, takes edits, and gets a second entry from Transcribe again', async () => {
    // The content is that of "a", so size and bytes give the same hash although the name differs.
    queue.add([fileNamed('copy', 'a')])
    await queue.start()
    const { id } = item('copy')
    expect(item('copy')).toMatchObject({ status: 'done', fromHistory: true, transcript: 'Part.\n\nPart.' })
    expect(upload).not.toHaveBeenCalled()

    queue.setTranscript(id, 'Edited.')
    // Writes the edit to the existing entry. Transcribe again then skips the lookup and adds a new
    // entry, so the edited text stays first in the list.
    queue.commitTranscript(id)
    await queue.transcribeAgain(id)
    expect(item('copy').fromHistory).toBe(false)
    expect(getTranscriptionHistory().map(({ text }) => text)).toEqual(['Edited.', 'Part.\n\nPart.'])
  })

  it('keeps clean and verbatim transcripts, and those of other routes, apart', async () => {
    addFiles('a')
    // The lookup starts when the file is added but finishes later, so the test has to wait for it.
    await vi.waitUntil(() => item('a').fromHistory, patiently)
    queue.setVerbatim(true)
    // Gives a pending lookup time to finish. Without the pause the check would also pass if a
    // clean transcript were about to appear in verbatim mode.
    await new Promise(setImmediate)
    expect(item('a')).toMatchObject({ status: 'ready', transcript: '' })
    queue.setVerbatim(false)
    await vi.waitUntil(() => item('a').fromHistory, patiently)

    queue.clearAll()
    setProviderMode('local')
    addFiles('a')
    await queue.start()
    // The entry made in the cloud does not match the local route, so the file is transcribed anew.
    // The device answers without capital or full stop, and joining the parts adds both.
    expect(item('a').transcript).toBe('On the device On the device.')
  })

  // The hash takes in the last MiB only above 2 MiB. At exactly that size it covers the size and
  // the first MiB, so a different last byte changes nothing; one byte more brings the end in.
  it.each([
    [2 * 2 ** 20, true],
    [2 * 2 ** 20 + 1, false],
  ])('treats two files of %d bytes that differ at the end as the same recording: %s', async (size, isSame) => {
    const [one, other] = await Promise.all(
      ['x', 'y'].map((end) => getSourceHash(new Blob([new Uint8Array(size - 1), end]))),
    )
    expect(one === other).toBe(isSame)
  })
})

describe('when the account changes or its data is deleted', () => {
  it.each([1, 2])('saves nothing of part %d for the next user, and gives each their own page', async (heldPart) => {
    setStorageNamespace('grace')
    addFiles('hers')
    setStorageNamespace('ada')
    expect(statuses()).toEqual([])
    addFiles('a', 'b')
    // Has to be queued before the hold, so that the first part is answered at once and the second
    // is the one held back.
    if (heldPart === 2) upload.mockResolvedValueOnce({ text: 'Private.' })
    const part = hold(upload)
    const finished = queue.start()
    await part.reached
    // Read while the item is still in the list, because the switch below replaces the page.
    const { fingerprint } = item('a')

    setStorageNamespace('grace')
    addFiles('another')
    part.release({ text: 'Private.' })
    await finished
    expect(statuses()).toEqual(['hers ready', 'another ready'])
    // The late answer belongs to a run of the previous user, so neither a transcript nor a part of
    // it may appear under the current one.
    expect([getTranscriptionHistory(), getFileRun(fingerprint)]).toEqual([[], null])

    setStorageNamespace('ada')
    expect(statuses()).toEqual(['a ready', 'b ready'])
    // With the second part held, the first was saved before the switch and is still there; the
    // late one stays null. With the first part held, nothing had been saved, so there is no run at
    // all.
    expect([getTranscriptionHistory(), getFileRun(fingerprint)?.chunkTexts]).toEqual([
      [],
      heldPart === 2 ? ['Private.', null] : undefined,
    ])
  })

  it('writes nothing back after its local data was deleted', async () => {
    addFiles('a')
    const part = hold(upload)
    const finished = queue.start()
    await part.reached
    // The list is empty after the wipe, so the fingerprint has to be taken first.
    const { fingerprint } = item('a')
    storageClearNamespace()
    // Tells the queue that the storage is empty. Its run is still waiting for an answer and would
    // otherwise save the part and the page again.
    raise('local-data-wiped')
    part.release({ text: 'Private.' })
    await finished
    expect([statuses(), getSavedFileQueue(), getFileRun(fingerprint)]).toEqual([[], [], null])
  })
})
