/** Unpacks a verified speech model archive, so that the model's folder appears complete or not at all. */
import { existsSync } from 'node:fs'
import { mkdir, readdir, rename } from 'node:fs/promises'
import path from 'node:path'
import { errorMessage } from '../../shared/errors'
import { freeDiskBytes, removeFolder } from '../modelDownload/disk'
import { downloadError } from '../modelDownload/downloadError'
import { runProgram } from '../utils/runProgram'
import type { LocalModel } from './localModelCatalog'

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
    if (missing) throw new Error(`Model archive is missing ${missing}`)
    await removeFolder(modelDir)
    await rename(extracted, modelDir)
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

/** The system's tar strips a leading "/" and refuses members with "..", so nothing lands outside the folder. */
async function extract(model: LocalModel, archive: string, folder: string): Promise<void> {
  const tar =
    process.platform === 'win32'
      ? path.join(process.env.SystemRoot || 'C:\\Windows', 'System32', 'tar.exe')
      : '/usr/bin/tar'
  const freeBefore = freeDiskBytes(folder) ?? Number.POSITIVE_INFINITY
  try {
    await runProgram(tar, ['-xjf', archive, '-C', folder])
  } catch (error) {
    const output = (error as { stderr?: string }).stderr?.trim() || errorMessage(error)
    // The message for a full disk differs by tool and language, so the free space is checked too.
    if (freeBefore < model.installedSizeBytes || /No space left|quota exceeded/i.test(output)) {
      throw downloadError('disk', 'not enough disk space to unpack the speech model')
    }
    throw new Error(`Model archive extraction failed: ${output}`)
  }
}
