/** The text models on disk: their status, verification, download and deletion. */
import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { readFile, stat, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { createError } from '../../shared/errors'
import type { LocalLlmModel, LocalLlmStatus } from '../../shared/localLlm'
import { freeDiskBytes, moveIntoPlace, removeFolder } from '../modelDownload/disk'
import { downloadError } from '../modelDownload/downloadError'
import { createModelDownloads, getModelsFolder, type ModelFile } from '../modelDownload/modelDownloads'
import { fileSize } from '../modelDownload/partialFile'
import { checkRuntime } from './checkRuntime'
import { getLocalLlmModel } from './localLlmCatalog'

/**
 * Demanded on top of the bytes still to be fetched, so that a download does not fill the disk
 * completely.
 */
const SPARE_DISK_BYTES = 64 * 1024 * 1024

const downloads = createModelDownloads('[localLlm]')
/** Each model file's marker at its last successful verification. */
const verified = new Map<string, string>()

const getLlmRoot = (): string => path.join(getModelsFolder(), 'llm')

const getLlmFolder = (model: LocalLlmModel) => path.join(getLlmRoot(), model.id)

export const getLlmPath = (model: LocalLlmModel): string => path.join(getLlmFolder(model), model.filename)

/**
 * The partial file lies in the model's own folder, so deleting that folder removes it too.
 */
const fileOf = (model: LocalLlmModel): ModelFile => ({ ...model, partialPath: `${getLlmPath(model)}.part` })

export function requireLlm(id: string): LocalLlmModel {
  const model = getLocalLlmModel(id)
  if (!model) throw new Error('Unknown model')
  return model
}

/** Checks only the size. The digest is verified before every use. */
export const getLlmStatus = (model: LocalLlmModel): LocalLlmStatus =>
  downloads.stateOf(fileOf(model), fileSize(getLlmPath(model)) === model.sizeBytes)

/** Returns the model file's path. A marker beside the file avoids hashing gigabytes again until the file changes. */
export async function verifyInstalledLlm(model: LocalLlmModel): Promise<string> {
  const file = getLlmPath(model)
  // A file that cannot be read has no facts and fails the size comparison, so absent and
  // incomplete files give the same error.
  const facts = await stat(file).catch(() => undefined)
  if (facts?.size !== model.sizeBytes) throw createError('model-missing')
  // The expected digest is part of the marker, so a catalog entry with a new digest also forces a
  // new hash.
  const marker = `${facts.size}:${facts.mtimeMs}:${model.sha256}`
  if (verified.get(file) === marker) return file

  const markerFile = `${file}.verified`
  // A marker file that is missing or unreadable counts as a mismatch, which costs one hash but no
  // failure.
  if ((await readFile(markerFile, 'utf8').catch(() => '')) !== marker) {
    if ((await digestOf(file)) !== model.sha256) throw createError('model-checksum')
    // Failing to save the marker is harmless: the map still spares this process the work, and the
    // next start hashes again.
    await writeFile(markerFile, marker).catch(() => {})
  }
  verified.set(file, marker)
  return file
}

async function digestOf(file: string): Promise<string> {
  const hash = createHash('sha256')
  // Reads one mebibyte at a time, so that a model of gigabytes never has to fit in memory.
  for await (const chunk of createReadStream(file, { highWaterMark: 1024 * 1024 })) hash.update(chunk)
  return hash.digest('hex')
}

/** Every attempt ends with one more report: the model's status after it. */
export async function downloadLlm(id: string, onProgress: (status: { id: string } & LocalLlmStatus) => void) {
  const model = requireLlm(id)
  if (downloads.isRunning(id)) throw new Error('Model is already downloading')
  // The status compares only sizes, so the digest is checked before an existing file is accepted.
  if (getLlmStatus(model).state === 'installed') {
    await verifyInstalledLlm(model)
    return
  }

  const file = fileOf(model)
  try {
    await downloads.download(file, {
      onProgress,
      async check() {
        // Bytes from an earlier attempt are already on the disk. With 400 of 1000 bytes there, 600
        // + 67,108,864 = 67,109,464 must be free.
        const needed = model.sizeBytes - fileSize(file.partialPath) + SPARE_DISK_BYTES
        const free = freeDiskBytes(getLlmFolder(model))
        // Null means that the free space is unknown, which does not block the download.
        if (free !== null && free < needed) throw downloadError('disk', 'not enough disk space for the text model')
        await checkRuntime()
      },
      async install({ host }) {
        // The move changes no marker, so the first verification afterwards hashes the file unless
        // a matching marker is already there.
        await moveIntoPlace(file.partialPath, getLlmPath(model))
        console.info('[localLlm] model installed', { id, host })
      },
    })
  } finally {
    // Reads the status from the disk again, so it is right after a success, a failure and a cancel
    // alike.
    onProgress({ id, ...getLlmStatus(model) })
  }
}

export const cancelLlmDownload = (id: string): void => downloads.cancel(id)

/** The caller unloads the model first. */
export async function deleteLlm(id: string): Promise<void> {
  const model = requireLlm(id)
  if (downloads.isRunning(id)) throw new Error('Cancel the download first')
  // Takes the model, its partial file and its marker together. The map's entry goes only once that
  // has succeeded.
  await removeFolder(getLlmFolder(model))
  verified.delete(getLlmPath(model))
}
