/** The speech models on disk: their status, download and deletion. */

import { existsSync } from 'node:fs'
import path from 'node:path'
import type { LocalModelStatus } from '../../shared/localAsr'
import type { ModelDownloadProgress } from '../../shared/localModels'
import { removeFolder } from '../modelDownload/disk'
import { createModelDownloads, getModelsFolder, type ModelFile } from '../modelDownload/modelDownloads'
import { discardPartial } from '../modelDownload/partialFile'
import { type LocalModel, type ModelFiles, requireModel } from './localModelCatalog'
import { installArchive, removeStagingFolders } from './modelArchive'

const downloads = createModelDownloads('[localAsr]')

export const getModelsRoot = (): string => path.join(getModelsFolder(), 'asr')

export const getModelDir = (model: LocalModel): string => path.join(getModelsRoot(), model.id)

/**
 * The catalogue holds names relative to the model's folder; these are the full paths.
 */
export function getModelFilePaths(model: LocalModel): ModelFiles {
  const inFolder = (file: keyof ModelFiles) => path.join(getModelDir(model), model.files[file])
  return {
    encoder: inFolder('encoder'),
    decoder: inFolder('decoder'),
    joiner: inFolder('joiner'),
    tokens: inFolder('tokens'),
  }
}

/**
 * Built anew on each call, because `model.urls` can be a getter whose result depends on the
 * backend's configuration. The partial file lies beside the model's folder, not in it, so
 * replacing that folder leaves the archive alone.
 */
const archiveOf = (model: LocalModel): ModelFile => ({
  id: model.id,
  urls: model.urls,
  sizeBytes: model.archiveSizeBytes,
  sha256: model.archiveSha256,
  partialPath: path.join(getModelsRoot(), `.${model.id}.tar.bz2.part`),
})

/**
 * Looks only at whether the files exist, not at their contents. That is enough after an install,
 * as `installArchive` moves a folder into place only once it has found every file. If one goes
 * missing later, the model counts as not installed and can be downloaded again.
 */
export const isModelInstalled = (model: LocalModel): boolean =>
  Object.values(getModelFilePaths(model)).every((file) => existsSync(file))

export const getModelStatus = (model: LocalModel): LocalModelStatus => ({
  id: model.id,
  ...downloads.stateOf(archiveOf(model), isModelInstalled(model)),
})

export async function downloadModel(
  modelId: string,
  onProgress: (progress: ModelDownloadProgress) => void = () => {},
): Promise<LocalModelStatus> {
  const model = requireModel(modelId)
  if (downloads.isRunning(model.id)) throw new Error('This model is already downloading.')
  // Returns without a request or a progress report.
  if (isModelInstalled(model)) return getModelStatus(model)
  const archive = archiveOf(model)
  await downloads.download(archive, {
    onProgress,
    async install({ host, report }) {
      console.info('[localAsr] model archive verified', { id: model.id, host })
      report('extracting')
      // The complete archive still has its `.part` name here. `installArchive` deletes it after
      // success.
      await installArchive(model, archive.partialPath, getModelDir(model))
      console.info('[localAsr] model installed', { id: model.id, folder: getModelDir(model) })
    },
  })
  // Read from disk again, so the answer reflects what was really installed.
  return getModelStatus(model)
}

export const cancelModelDownload = (modelId: string): void => downloads.cancel(modelId)

/** The caller stops the speech worker first. */
export async function deleteModel(modelId: string): Promise<LocalModelStatus> {
  const model = requireModel(modelId)
  if (downloads.isRunning(model.id)) throw new Error('Cancel the download before deleting the model.')
  // Also clears what an unfinished install or download left, so a model that was never installed
  // can be deleted too, which frees the space of its partial archive.
  await removeFolder(getModelDir(model))
  await removeStagingFolders(model, getModelsRoot())
  await discardPartial(archiveOf(model).partialPath)
  return getModelStatus(model)
}
