/*
 * Runs the model store through download, unpacking, cancelling and deletion, with tiny archives in
 * place of the real ones. Each test first calls `offerTinyModels`, and some then steer how the
 * server answers, before the download starts. The results are checked from several sides: the
 * returned status or error, the requests made through `net.fetch`, and the names left in the
 * models folder. Error prefixes such as `download-network` are matched as well, so changing one in
 * the store breaks these tests.
 */
import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, describe, expect, it } from 'vitest'
import { packArchive, speechModelFiles } from '../../../../servers/models/mirror'
import { net } from '../../../testing/electron'
import { offerTinyModels, runRealWorkers, smallDisk } from '../../../testing/localModels'
import { isLinux } from '../../../testing/platform'
import { fileSize } from '../modelDownload/partialFile'
import { DEFAULT_LOCAL_MODEL_ID as ID, requireModel } from './localModelCatalog'
import {
  cancelModelDownload,
  deleteModel,
  downloadModel,
  getModelDir,
  getModelStatus,
  getModelsRoot,
} from './localModelStore'

/**
 * Must match the `partialPath` that the store builds from the model's id.
 */
const ARCHIVE = `.${ID}.tar.bz2.part`

const status = () => getModelStatus(requireModel())
/**
 * The folder may not exist yet, and `readdirSync` would throw. Names that begin with a dot are
 * listed too, so partial archives and staging folders show up.
 */
const leftOnDisk = () => (existsSync(getModelsRoot()) ? readdirSync(getModelsRoot()) : [])

// `void` hides the return value from Vitest, which would run a returned function as a clean-up.
beforeEach(() => void runRealWorkers())

it('downloads, verifies and unpacks the model, and leaves nothing else behind', async () => {
  await offerTinyModels()
  // Stands for the remains of an interrupted unpacking. It has the staging prefix but another
  // suffix, so it disappears only if the store clears old folders by prefix.
  mkdirSync(path.join(getModelsRoot(), `.staging-${ID}-1`), { recursive: true })
  const phases = new Set<string>()
  expect(await downloadModel(ID, ({ phase }) => phases.add(phase))).toEqual({ id: ID, state: 'installed' })
  // A set keeps the order of first appearance and drops repeats, so the number of progress reports
  // does not matter.
  expect([...phases]).toEqual(['downloading', 'verifying', 'extracting'])
  expect(leftOnDisk()).toEqual([ID])
  expect(existsSync(path.join(getModelDir(requireModel()), 'test_wavs/uk.wav'))).toBe(true)

  // Forgets the first download's requests, so the check below sees only those of the second call,
  // which should stop at the installed model.
  net.fetch.mockClear()
  await downloadModel(ID)
  expect(net.fetch).not.toHaveBeenCalled()
  expect(await deleteModel(ID)).toMatchObject({ state: 'not-installed', partialBytes: 0 })
  expect(leftOnDisk()).toEqual([])
})

it('keeps the partial download after a network failure, and resumes from there', async () => {
  const { steering } = await offerTinyModels()
  // Each instruction holds for one request. The first download uses up both, and the second is
  // then served normally.
  steering.tell({ path: '/', times: 1, stallsAfterBytes: 1000 })
  steering.tell({ path: '/', times: 1, answer: { status: 404 } })
  const running = downloadModel(ID)
  // Waits until the bytes are on disk. Breaking the connection sooner could leave fewer than 1000,
  // and the resume position below would differ.
  await expect.poll(() => fileSize(path.join(getModelsRoot(), ARCHIVE))).toBe(1000)
  steering.breakStalled()
  await expect(running).rejects.toThrow(/^download-network: /)
  expect(status()).toMatchObject({ state: 'not-installed', partialBytes: 1000 })

  await downloadModel(ID)
  // Byte positions start at 0: the 1000 bytes on disk are 0 to 999, so the first one missing is
  // 1000.
  expect(net.fetch.mock.lastCall?.[1]?.headers).toEqual({ Range: 'bytes=1000-' })
  expect(status().state).toBe('installed')
})

it('refuses a second download and a delete while one runs, and a cancel removes the partial file', async () => {
  const { steering } = await offerTinyModels()
  steering.tell({ path: '/', stallsAfterBytes: 1000 })
  // Not awaited, so that the test can act while the download is still running.
  const running = downloadModel(ID)
  await expect.poll(() => net.fetch.mock.calls.length).toBe(1)
  expect(status().state).toBe('downloading')
  await expect(downloadModel(ID)).rejects.toThrow('This model is already downloading.')
  await expect(deleteModel(ID)).rejects.toThrow('Cancel the download before deleting the model.')

  cancelModelDownload(ID)
  await expect(running).rejects.toThrow(/abort/)
  // Unlike a network failure, a cancel does not keep the partial file.
  expect(leftOnDisk()).toEqual([])
})

it('refuses a model whose digest is not known, before any request', async () => {
  const { catalog } = await offerTinyModels()
  Object.assign(catalog.models[ID] ?? {}, { archiveSha256: '' })
  await expect(downloadModel(ID)).rejects.toThrow(/^download-unpinned: .*npm run pin-models/)
  expect(net.fetch).not.toHaveBeenCalled()
})

it('installs nothing when the mirror serves other bytes', async () => {
  const { steering, speechArchiveBytes } = await offerTinyModels()
  // As long as the real archive, since "x" is one byte, so the size cannot give it away and only
  // the digest differs.
  steering.tell({ path: '/', answer: { body: 'x'.repeat(speechArchiveBytes) } })
  await expect(downloadModel(ID)).rejects.toThrow(/^download-mismatch: /)
  expect(status()).toMatchObject({ state: 'not-installed', partialBytes: 0 })
  expect(leftOnDisk()).not.toContain(ID)
})

describe('a verified archive', () => {
  // Takes the joiner out and keeps the remaining files.
  const { 'joiner.int8.onnx': _joiner, ...withoutJoiner } = speechModelFiles()

  it('that lacks a file installs nothing, and is not kept', async () => {
    await offerTinyModels({ speechArchive: packArchive(withoutJoiner) })
    await expect(downloadModel(ID)).rejects.toThrow(/^Model archive is missing joiner\.int8\.onnx$/)
    // Not kept, because unpacking the same archive again would lack the same file.
    expect(leftOnDisk()).toEqual([])
  })

  it.each([
    ['is damaged', () => packArchive(speechModelFiles()).subarray(0, -1000)],
    ['climbs out of its folder', () => packArchive(speechModelFiles(), '../..')],
  ])('that %s installs nothing', async (_title, archive) => {
    const { userData } = await offerTinyModels({ speechArchive: archive() })
    await expect(downloadModel(ID)).rejects.toThrow(/^Model archive extraction failed: ./)
    // Lists the whole data folder, because a file that escapes would land outside the staging
    // folder: from `models/asr/.staging-…`, the path `../..` leads to `models`. The archive itself
    // stays for another attempt.
    const left = readdirSync(userData, { recursive: true, encoding: 'utf8' }).sort()
    expect(left).toEqual(['models', path.join('models', 'asr'), path.join('models', 'asr', ARCHIVE)])
  })

  it.runIf(isLinux)('that fills the disk while it is unpacked is kept for the next attempt', async () => {
    const { speechArchiveBytes } = await offerTinyModels({ userData: await smallDisk(200) })
    await expect(downloadModel(ID)).rejects.toThrow('download-disk: not enough disk space to unpack the speech model')
    expect(leftOnDisk()).toEqual([ARCHIVE])
    // The partial file has the full size of the archive, so the download itself was complete.
    expect(status()).toMatchObject({ state: 'not-installed', partialBytes: speechArchiveBytes })
  })
})

it.runIf(isLinux)('stops at once when the disk fills up during the download', async () => {
  // Random bytes hardly compress, so the padding keeps the archive large enough to fill the disk
  // before unpacking begins.
  const speechArchive = packArchive({ ...speechModelFiles(), padding: randomBytes(300_000) })
  await offerTinyModels({ userData: await smallDisk(200), speechArchive })
  await expect(downloadModel(ID)).rejects.toThrow(/^download-disk: /)
  // A full disk would fail with any address, so no second request is expected.
  expect(net.fetch).toHaveBeenCalledOnce()
  expect(status().state).toBe('not-installed')
})
