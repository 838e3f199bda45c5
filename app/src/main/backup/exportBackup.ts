import { open, readFile, stat, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import { app } from 'electron'
import { ZipFile } from 'yazl'
import type { BackupManifest, BackupOptions } from '../../shared/appData'
import { sanitizePersistableData } from '../storage/dataFiles'
import { withoutHistoryKeys } from '../storage/historyStore'
import { replaceFile } from '../storage/writeFileAtomically'
import type { AccountStorage } from './accountStorage'
import { ENTRIES, MAX_ARCHIVE_BYTES } from './archiveFormat'

const RECORDING_EXTENSIONS = ['.webm', '.mp4', '.m4a', '.ogg', '.wav']

const toJson = (value: unknown) => Buffer.from(JSON.stringify(value, null, 2))

export const exportSettingsFile = (file: string, data: unknown): Promise<void> =>
  replaceFile(file, (temporary) => writeFile(temporary, toJson(sanitizePersistableData(data)), { flush: true }))

/** An earlier backup at the same path stays intact until the new one is complete. */
export async function exportArchive(file: string, data: unknown, options: BackupOptions, storage: AccountStorage) {
  console.log('[buildArchive] Starting backup. Options:', JSON.stringify(options))
  const isFull = options.categories.length === 0
  const dataFile = isFull ? sanitizePersistableData(storage.dataFiles.readData(storage.accountId)) : {}
  const store = isFull ? withoutHistoryKeys(storage.store.readAll()) : {}
  const manifest: BackupManifest = {
    version: app.getVersion(),
    exportedAt: new Date().toISOString(),
    accountId: storage.accountId,
    categories: options.categories,
    includes: {
      settings: true,
      persistent: Object.keys(dataFile).length > 0,
      storeKeys: Object.keys(store),
      audioCount: 0,
    },
  }

  const zip = new ZipFile()
  async function addEntries() {
    zip.addBuffer(toJson(sanitizePersistableData(data)), ENTRIES.settings)
    if (manifest.includes.persistent) zip.addBuffer(toJson(dataFile), ENTRIES.dataFile)
    if (manifest.includes.storeKeys.length) zip.addBuffer(toJson(store), ENTRIES.store)
    if (options.includeAudio) manifest.includes.audioCount = await addRecordings(zip, storage)
    zip.addBuffer(toJson(manifest), ENTRIES.manifest)
    zip.end()
  }
  await replaceFile(file, async (temporary) => {
    // Opened first, so that nothing is read for a file that cannot be written.
    const output = await open(temporary, 'w')
    await Promise.all([pipeline(zip.outputStream, output.createWriteStream({ flush: true })), addEntries()])
  })
  return { manifest, isTooLargeToImport: (await stat(file)).size > MAX_ARCHIVE_BYTES }
}

/** Returns how many were added. A recording that cannot be read is left out. */
async function addRecordings(zip: ZipFile, storage: AccountStorage): Promise<number> {
  const warn = (error: unknown) => console.warn('Failed to enumerate audio files for archive:', error)
  let count = 0
  try {
    const { folder, list } = storage.recordings()
    for (const name of list()) {
      if (!name.startsWith('transcript-') || !RECORDING_EXTENSIONS.includes(path.extname(name).toLowerCase())) continue
      const bytes = await readFile(path.join(folder, name)).catch(warn)
      if (!bytes) continue
      zip.addBuffer(bytes, ENTRIES.audioFolder + name, { compress: false })
      count++
    }
  } catch (error) {
    warn(error)
  }
  return count
}
