/** Nothing is written until every JSON entry has been checked. The page restores the returned data itself. */
import { existsSync } from 'node:fs'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import path from 'node:path'
import {
  type AppDataSnapshot,
  type BackupManifest,
  IMPORT_ERRORS,
  type ImportedData,
  isAppDataSnapshot,
  isJsonObject,
} from '../../shared/appData'
import type { AccountRecordings } from '../storage/accountRecordings'
import { sanitizePersistableData } from '../storage/dataFiles'
import { allAccountsHistory } from '../storage/historyStore'
import { MAX_RECORDING_BYTES } from '../storage/recordings'
import { replaceFile } from '../storage/writeFileAtomically'
import { acceptedSettings } from './acceptedSettings'
import type { AccountStorage } from './accountStorage'
import { ENTRIES, HARMLESS_JSON_BYTES, MAX_JSON_BYTES, MAX_JSON_COMPRESSION } from './archiveFormat'
import { type ArchiveEntry, readArchive } from './readArchive'

/** Only names that the application can play again. This also rules out everything that a file system treats specially. */
const RECORDING_NAME = /^transcript-[\w-]+\.webm$/

export async function importBackup(file: string, storage: AccountStorage): Promise<ImportedData> {
  if (path.extname(file).toLowerCase() === '.zip')
    return readArchive(file, (entries) => importArchive(entries, storage))
  const bytes = await readFile(file)
  const data = await parse(async () => bytes, isAppDataSnapshot, IMPORT_ERRORS.invalidJson)
  return { format: 'json', data: sanitizePersistableData(data) }
}

async function parse<Value>(read: () => Promise<Buffer>, isValid: (value: unknown) => value is Value, refusal: string) {
  try {
    // The decoder drops the byte order mark that some editors add.
    const value: unknown = JSON.parse(new TextDecoder().decode(await read()))
    if (isValid(value)) return value
  } catch {
    // Not passed on: the parser's message would put the user's text into the log.
  }
  throw new Error(refusal)
}

async function importArchive(entries: ArchiveEntry[], storage: AccountStorage): Promise<ImportedData> {
  if (entries.some((entry) => !entry.name.startsWith(ENTRIES.audioFolder) && isJsonTooLarge(entry))) {
    throw new Error(IMPORT_ERRORS.unpacksTooLarge)
  }
  const find = (name: string) => entries.find((entry) => entry.name === name)
  function parseEntry<Value>(name: string, isValid: (value: unknown) => value is Value, refusal: string) {
    const entry = find(name)
    return entry && parse(entry.read, isValid, refusal)
  }

  const settings = find(ENTRIES.settings) ?? find(ENTRIES.topLevelSettings)
  if (!settings) throw new Error(IMPORT_ERRORS.noSettings)
  const data = sanitizePersistableData(await parse(settings.read, isAppDataSnapshot, IMPORT_ERRORS.invalidSettings))
  const manifest: Partial<BackupManifest> | undefined = await parseEntry(
    ENTRIES.manifest,
    isJsonObject,
    IMPORT_ERRORS.invalidManifest,
  )
  const dataFile = await parseEntry(ENTRIES.dataFile, isAppDataSnapshot, IMPORT_ERRORS.invalidDataFile)
  const store = await parseEntry(ENTRIES.store, isJsonObject, IMPORT_ERRORS.invalidStore)
  const recordings = storage.recordings()

  const storeKeysRestored = writeStoreAndDataFile(store, dataFile, storage)
  return {
    format: 'archive',
    data,
    archiveSummary: {
      manifest: manifest ?? null,
      accountId: typeof manifest?.accountId === 'string' ? manifest.accountId : null,
      persistentRestored: dataFile !== undefined,
      storeKeysRestored,
      ...(await restoreRecordings(entries, data, recordings)),
    },
  }
}

const isJsonTooLarge = ({ size, packedSize }: ArchiveEntry) =>
  size > MAX_JSON_BYTES || (size > HARMLESS_JSON_BYTES && size > packedSize * MAX_JSON_COMPRESSION)

/** Writes both or neither. Returns the number of keys in the replaced store. */
function writeStoreAndDataFile(
  imported: Record<string, unknown> | undefined,
  dataFile: AppDataSnapshot | undefined,
  { store, dataFiles, accountId }: AccountStorage,
): number {
  const before = store.readAll()
  // These belong to this computer: the network lock of Local mode, and a folder, which in a crafted file could be one on
  // somebody else's server.
  const { localMode, autoLaunchEnabled, fileExportLastFolder } = before
  const own = { ...allAccountsHistory(before), localMode, fileExportLastFolder }
  // Without a value this would count as a new installation, which turns start at login on.
  if (imported) store.replaceAll({ autoLaunchEnabled, ...acceptedSettings(imported), ...own })
  try {
    // The count is that of another window storage.
    if (dataFile) dataFiles.writeData({ ...dataFile, changeCount: undefined }, accountId)
  } catch (error) {
    if (imported) store.replaceAll(before)
    throw error
  }
  return imported ? Object.keys(store.readAll()).length : 0
}

/** A recording that no history entry names could never be played, and would be deleted at the next start. */
async function restoreRecordings(entries: ArchiveEntry[], data: AppDataSnapshot, recordings: AccountRecordings) {
  const named = recordings.namesIn(data)
  let audioFilesRestored = 0
  let audioFilesUnnamed = 0
  for (const entry of entries) {
    const name = path.posix.basename(entry.name)
    if (!entry.name.startsWith(ENTRIES.audioFolder) || !RECORDING_NAME.test(name)) continue
    if (!named.has(name)) {
      audioFilesUnnamed++
      continue
    }
    const file = path.join(recordings.folder, name)
    if (recordings.isUsedByOthers(name) && existsSync(file)) continue
    try {
      if (entry.size > MAX_RECORDING_BYTES) throw new Error(`${name} is larger than a recording can be.`)
      const bytes = await entry.read()
      await mkdir(recordings.folder, { recursive: true })
      await replaceFile(file, (temporary) => writeFile(temporary, bytes))
      audioFilesRestored++
    } catch (error) {
      console.error('Failed to restore audio entry from archive:', error)
    }
  }
  return { audioFilesRestored, audioFilesUnnamed }
}
