/**
 * Unpacks a verified speech model archive, so that the model's folder appears complete or not at all. A failure keeps the
 * archive for the next attempt, unless it lacks a file: a full disk or a virus scanner must not cost another large download.
 */
import { existsSync } from 'node:fs'
import { mkdir, readdir } from 'node:fs/promises'
import path from 'node:path'
import { errorMessage } from '../../shared/errors'
import { freeDiskBytes, moveIntoPlace, removeFolder } from '../modelDownload/disk'
import { downloadError } from '../modelDownload/downloadError'
import { discardPartial } from '../modelDownload/partialFile'
import { startWorker } from '../workers/workerProcess'
import type { LocalModel } from './localModelCatalog'
import type { UnpackProtocol } from './unpackWorker'

export async function installArchive(model: LocalModel, archive: string, modelDir: string): Promise<void> {
  const root = path.dirname(modelDir)
  const staging = path.join(root, `${stagingPrefix(model)}${Date.now()}`)
  // A run that ended while it was unpacking has left most of a model behind.
  await removeStagingFolders(model, root)
  try {
    await mkdir(staging)
    await extract(model, archive, staging)
    const extracted = path.join(staging, model.archiveRoot)
    const missing = Object.values(model.files).find((name) => !existsSync(path.join(extracted, name)))
    if (missing) {
      await discardPartial(archive)
      throw new Error(`Model archive is missing ${missing}`)
    }
    await removeFolder(modelDir)
    await moveIntoPlace(extracted, modelDir)
    await discardPartial(archive)
  } finally {
    await removeStagingFolders(model, root)
  }
}

const stagingPrefix = (model: LocalModel) => `.staging-${model.id}-`

/** Never fails. */
export async function removeStagingFolders(model: LocalModel, root: string): Promise<void> {
  const names = await readdir(root).catch(() => [])
  const stale = names.filter((name) => name.startsWith(stagingPrefix(model)))
  await Promise.allSettled(stale.map((name) => removeFolder(path.join(root, name))))
}

async function extract(model: LocalModel, archive: string, folder: string): Promise<void> {
  const freeBefore = freeDiskBytes(folder) ?? Number.POSITIVE_INFINITY
  const worker = startWorker<UnpackProtocol>({
    script: 'unpackWorker',
    serviceName: 'Vudedir Model Installer',
    stoppedMessage: 'The process that unpacks the model ended.',
    onCrash: (exitCode) => console.warn('[localAsr] unpack worker exited', { exitCode }),
  })
  try {
    await worker.request('unpack', { archive, folder })
  } catch (error) {
    const message = errorMessage(error)
    if (freeBefore < model.installedSizeBytes || /ENOSPC|EDQUOT/.test(message)) {
      throw downloadError('disk', 'not enough disk space to unpack the speech model')
    }
    throw new Error(`Model archive extraction failed: ${message}`)
  } finally {
    await worker.stop()
  }
}
