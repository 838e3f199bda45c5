/*
 * Writes either the page's data alone as a JSON file, or a ZIP archive that adds the main
 * process's data and, on request, recordings. The archive's entries are added while its output
 * streams into a temporary file, which `replaceFile` handles. The steps share the manifest object:
 * it is built first, completed once the recordings are counted, and written last.
 */
import { once } from 'node:events'
import { createReadStream } from 'node:fs'
import { open, stat, writeFile } from 'node:fs/promises'
import path from 'node:path'
import { finished, pipeline } from 'node:stream/promises'
import { app } from 'electron'
import { ZipFile } from 'yazl'
import type { AppDataSnapshot, BackupManifest, BackupOptions } from '../../shared/appData'
import { sanitizePersistableData } from '../storage/dataFiles'
import { withoutHistoryKeys } from '../storage/historyStore'
import { replaceFile } from '../storage/writeFileAtomically'
import type { AccountStorage } from './accountStorage'
import { ENTRIES, MAX_ARCHIVE_BYTES, MAX_JSON_BYTES } from './archiveFormat'

const toJson = (value: unknown) => Buffer.from(JSON.stringify(value, null, 2))

export const exportSettingsFile = (file: string, data: unknown): Promise<void> =>
  replaceFile(file, (temporary) => writeFile(temporary, toJson(sanitizePersistableData(data)), { flush: true }))

/** An earlier backup at the same path stays intact until the new one is complete. */
export async function exportArchive(file: string, data: unknown, options: BackupOptions, storage: AccountStorage) {
  console.log('[buildArchive] Starting backup. Options:', JSON.stringify(options))
  // An empty list of categories stands for a full backup, and only that one contains the data
  // file.
  const isFull = options.categories.length === 0
  const dataFile = isFull ? sanitizePersistableData(storage.dataFiles.readData(storage.accountId)) : {}
  // The main process's settings include the hotkeys.
  const hasStore = isFull || options.categories.includes('settings')
  const store = hasStore ? withoutHistoryKeys(storage.store.readAll()) : {}
  const snapshot = sanitizePersistableData(data)
  const settings = toJson(snapshot)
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
  // The manifest follows the recordings because their count is known only then. Without `end` the
  // output stream would never finish, and the pipeline below would keep waiting.
  async function addEntries(signal: AbortSignal) {
    zip.addBuffer(settings, ENTRIES.settings)
    if (manifest.includes.persistent) zip.addBuffer(toJson(dataFile), ENTRIES.dataFile)
    if (manifest.includes.storeKeys.length) zip.addBuffer(toJson(store), ENTRIES.store)
    if (options.includeAudio) manifest.includes.audioCount = await addRecordings(zip, storage, snapshot, signal)
    zip.addBuffer(toJson(manifest), ENTRIES.manifest)
    zip.end()
  }
  await replaceFile(file, async (temporary) => {
    // Opened first, so that nothing is read for a file that cannot be written.
    const output = await open(temporary, 'w')
    const stop = new AbortController()
    const { signal } = stop
    // Both run at once: `addRecordings` waits for each recording to be read to its end, which a
    // large one reaches only while the pipeline drains the output.
    const steps = [
      pipeline(zip.outputStream, output.createWriteStream({ flush: true }), { signal }),
      addEntries(signal),
    ]
    // If one step fails, the other is aborted. Waiting for both means that neither is still at
    // work on the temporary file when the error reaches `replaceFile`.
    await Promise.all(steps).catch(async (error) => {
      stop.abort()
      await Promise.allSettled(steps)
      throw error
    })
  })
  // Exceeding a limit does not fail the export, it is only reported. An archive of exactly 500 MiB
  // is not flagged for its size, as in `readArchive`.
  const isTooLargeToImport = (await stat(file)).size > MAX_ARCHIVE_BYTES || settings.length > MAX_JSON_BYTES
  return { manifest, isTooLargeToImport }
}

/** Returns how many were added. A recording that cannot be read is left out. */
async function addRecordings(
  zip: ZipFile,
  storage: AccountStorage,
  snapshot: AppDataSnapshot,
  signal: AbortSignal,
): Promise<number> {
  // Returns undefined, so as a rejection handler it makes `isFile` and `isOpen` falsy, and the
  // loop skips that name.
  const warn = (error: unknown) => console.warn('Failed to enumerate audio files for archive:', error)
  const { folder, names } = listRecordings(storage, snapshot, warn)
  let count = 0
  for (const name of names) {
    // A folder can be opened, too.
    const isFile = await stat(path.join(folder, name)).then((stats) => stats.isFile(), warn)
    if (!isFile) continue
    const recording = createReadStream(path.join(folder, name), { signal })
    // A file that cannot be opened never gets into the ZIP. A later read error is not skipped:
    // `finished` rejects and the export fails.
    const isOpen = await once(recording, 'open').then(() => true, warn)
    if (!isOpen) continue
    zip.addReadStream(recording, ENTRIES.audioFolder + name, { compress: false })
    await finished(recording)
    count++
  }
  return count
}

/**
 * On an error the empty list lets the backup go on without audio.
 */
function listRecordings(storage: AccountStorage, snapshot: AppDataSnapshot, warn: (error: unknown) => void) {
  try {
    const { folder, list } = storage.recordings()
    return { folder, names: list(snapshot) }
  } catch (error) {
    warn(error)
    return { folder: '', names: [] }
  }
}
