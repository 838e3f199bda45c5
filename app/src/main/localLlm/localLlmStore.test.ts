/*
 * Exercises the store on real files in a models folder, with tiny models served through a mocked
 * net.fetch whose answers a test can steer. A test downloads or tampers with a model, then looks
 * at the error, at the last progress report and at the files left in the folder. Only the runtime
 * check is replaced, so that a test can make it fail or act while it runs.
 */
import { readdirSync, statSync, truncateSync, utimesSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { expect, it, vi } from 'vitest'
import { net } from '../../../testing/electron'
import { offerTinyModels, smallDisk } from '../../../testing/localModels'
import { isLinux } from '../../../testing/platform'
import { checkRuntime } from './checkRuntime'
import { DEFAULT_LOCAL_LLM_ID as ID } from './localLlmCatalog'
import {
  cancelLlmDownload,
  deleteLlm,
  downloadLlm,
  getLlmPath,
  getLlmStatus,
  requireLlm,
  verifyInstalledLlm,
} from './localLlmStore'

vi.mock('./checkRuntime', () => ({ checkRuntime: vi.fn() }))

/**
 * Reading a folder that does not exist throws, so an empty list means that the folder is there
 * with no partial file or marker in it.
 */
const filesOfModel = () => readdirSync(path.dirname(getLlmPath(requireLlm(ID))))

it('reads an unchanged file only once, also after a restart, and a changed one again', async () => {
  await offerTinyModels()
  const onProgress = vi.fn()
  await downloadLlm(ID, onProgress)
  expect(onProgress).toHaveBeenLastCalledWith({ id: ID, state: 'installed' })
  const model = requireLlm(ID)
  const file = getLlmPath(model)
  // A fixed time can be set again later. It changes the marker to size:1000000:digest, in
  // milliseconds, so the next verification hashes the file and saves that marker.
  utimesSync(file, 1000, 1000)
  expect(await verifyInstalledLlm(model)).toBe(file)

  // This change goes unnoticed only if the verification trusts the marker.
  writeFileSync(file, Buffer.alloc(model.sizeBytes))
  // Size and time are as before, so the marker matches although the content is now all zeros.
  utimesSync(file, 1000, 1000)
  // A fresh import starts with an empty map in memory, which leaves only the marker file to vouch
  // for the model.
  vi.resetModules()
  const restarted = await import('./localLlmStore')
  expect(await restarted.verifyInstalledLlm(model)).toBe(file)

  // The new time breaks the match, so the zeros are hashed and rejected.
  utimesSync(file, 2000, 2000)
  await expect(restarted.verifyInstalledLlm(model)).rejects.toThrow('model-checksum')
  // One byte less already fails the size check, which comes before any hashing.
  truncateSync(file, statSync(file).size - 1)
  await expect(restarted.verifyInstalledLlm(model)).rejects.toThrow('model-missing')
  expect(getLlmStatus(model)).toMatchObject({ state: 'not-installed', partialBytes: 0 })
})

it('refuses a second download and a delete while one runs, and a cancel removes the partial file', async () => {
  const { steering } = await offerTinyModels()
  // The stall keeps the download running for as long as the test needs it.
  steering.tell({ path: '/', stallsAfterBytes: 1000 })
  const onProgress = vi.fn()
  const running = downloadLlm(ID, onProgress)
  // Waits until the request is out, so that the cancel below hits a transfer and not the checks
  // before it.
  await expect.poll(() => net.fetch.mock.calls.length).toBe(1)
  await expect(downloadLlm(ID, onProgress)).rejects.toThrow('Model is already downloading')
  await expect(deleteLlm(ID)).rejects.toThrow('Cancel the download first')

  cancelLlmDownload(ID)
  await expect(running).rejects.toThrow(/abort/)
  expect(onProgress).toHaveBeenLastCalledWith(expect.objectContaining({ state: 'not-installed', partialBytes: 0 }))
  expect(filesOfModel()).toEqual([])
})

it('installs nothing when the mirror serves other bytes', async () => {
  const { steering } = await offerTinyModels()
  // The body has the right length, so its size cannot give it away.
  steering.tell({ path: '/', answer: { body: 'x'.repeat(requireLlm(ID).sizeBytes) } })
  await expect(downloadLlm(ID, () => {})).rejects.toThrow(/^download-mismatch: /)
  expect(getLlmStatus(requireLlm(ID))).toMatchObject({ state: 'not-installed', partialBytes: 0 })
})

it.runIf(isLinux)('asks for nothing when the disk is too small', async () => {
  // The spare space alone is 67,108,864 bytes, so a disk of 10,000 fails whatever the model's
  // size.
  await offerTinyModels({ userData: await smallDisk(10_000) })
  await expect(downloadLlm(ID, () => {})).rejects.toThrow('download-disk: not enough disk space for the text model')
  expect(net.fetch).not.toHaveBeenCalled()
  expect(filesOfModel()).toEqual([])
})

it('asks for nothing when the runtime does not start, or the user cancels meanwhile', async () => {
  await offerTinyModels()
  vi.mocked(checkRuntime).mockRejectedValueOnce(new Error('download-runtime: a library is missing'))
  await expect(downloadLlm(ID, () => {})).rejects.toThrow('download-runtime')
  // The check itself succeeds here, but the cancel during it must still keep the request from
  // going out.
  vi.mocked(checkRuntime).mockImplementationOnce(async () => cancelLlmDownload(ID))
  await expect(downloadLlm(ID, () => {})).rejects.toThrow(/abort/)
  expect(net.fetch).not.toHaveBeenCalled()
})
