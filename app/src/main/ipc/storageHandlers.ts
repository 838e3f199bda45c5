/** The accounts' data files, and backing up, importing and deleting what this computer holds of an account. */
import { readdir } from 'node:fs/promises'
import path from 'node:path'
import { app, dialog, safeStorage } from 'electron'
import type { BackupOptions } from '../../shared/appData'
import { isAutoLaunchEnabled, setAutoLaunchEnabled } from '../autoLaunchManager'
import type { AccountStorage } from '../backup/accountStorage'
import { exportArchive, exportSettingsFile } from '../backup/exportBackup'
import { importBackup } from '../backup/importBackup'
import { CARET_CONTEXT_SETTING_KEY, onCaretContextSettingChanged } from '../caretContext/caretContextReader'
import { answer } from '../messaging/channels'
import { failure } from '../messaging/outcomes'
import { histories, settingsFile, settingsStore } from '../settingsStore'
import { updateDoubleTapListener } from '../shortcutHandler'
import { accountRecordings, recordingsOf } from '../storage/accountRecordings'
import { createDataFiles } from '../storage/dataFiles'
import { otherAccountsHistory } from '../storage/historyStore'
import { requestTrayUpdate } from '../tray/trayUpdates'
import { systemText } from '../utils/systemTexts'
import { readComputerId, renewComputerId } from './durableValuesHandlers'
import { getRecordingsFolder } from './recordingHandlers'

const SUCCESS = { success: true } as const
const CANCELED = { canceled: true } as const

export function setupStorageHandlers(): void {
  const getDataFolder = () => path.join(app.getPath('documents'), 'Vudedir')
  const dataFiles = createDataFiles(getDataFolder, safeStorage, readComputerId(), renewComputerId)
  // Built anew for each use, so the holds reflect the histories as they are at that moment.
  // Recordings named by `heldByOthers` are added to those found in the data files of accounts
  // whose history the settings no longer store.
  function recordingsFor(accountId?: string, heldByOthers: number[] = []) {
    // Of histories that the settings have lost.
    const { entries, unreadableUntil } = dataFiles.readHistories((id) => !histories.isHistoryStored(id))
    const held = [...heldByOthers, ...recordingsOf(entries)]
    return accountRecordings(getRecordingsFolder(), histories, accountId, held, unreadableUntil)
  }
  // `recordings` is a function, so the data files are read when a backup or import asks for the
  // recordings, not when this object is made.
  const storageOf = (accountId?: string): AccountStorage => ({
    accountId: accountId ?? null,
    dataFiles,
    store: settingsStore,
    recordings: () => recordingsFor(accountId),
  })

  answer(
    'storage-read',
    (_event, { accountId }) => inDocuments(() => dataFiles.readData(accountId)),
    () => null,
  )
  // A history that the settings still store gets an empty answer without touching the Documents
  // folder. Only a lost one is read from the account's data file.
  answer('read-lost-transcription-history', (_event, accountId) =>
    histories.isHistoryStored(accountId) ? {} : inDocuments(() => dataFiles.readData(accountId)),
  )
  answer('audio-list-others', (_event, accountId) => inDocuments(() => recordingsFor(accountId).listOthers()))
  answer(
    'audio-delete-unnamed',
    (_event, recordings) =>
      inDocuments(() =>
        runAll('audio-delete-unnamed', () => {
          // A lost entry can name any recording from before that time.
          const lostUntil = settingsFile.lostUntil()
          // The comparison is strict: with `lostUntil` at 1000, of the recordings 900, 1000 and
          // 1500 only 1500 is passed on for removal.
          recordingsFor().removeUnnamed(recordings.filter((recording) => recording > lostUntil))
        }),
      ),
    failure,
  )
  answer(
    'delete-recordings-of-entries',
    (_event, accountId, recordings) =>
      inDocuments(() =>
        runAll('delete-recordings-of-entries', () => recordingsFor(accountId).removeDeleted(recordings)),
      ),
    failure,
  )
  answer(
    'storage-write',
    (_event, { data, accountId, lastCount }) =>
      inDocuments(() => runAll('storage-write', () => dataFiles.writeData(data, accountId, lastCount))),
    failure,
  )
  // The recordings are looked up inside the second step, so the histories are read after the data
  // file was dealt with. That step runs even when deleting the file threw. `keptRecordings` counts
  // as held by others.
  answer(
    'storage-delete',
    (_event, { accountId, keptRecordings }) =>
      runAll(
        'storage-delete',
        () => dataFiles.deleteData(accountId),
        () => recordingsFor(accountId, keptRecordings).removeUnshared(),
      ),
    failure,
  )
  answer(
    'storage-clear-settings-store',
    (_event, { accountId }) => runAll('storage-clear-settings-store', () => clearSettingsStore(accountId)),
    failure,
  )

  // The dialog opens while the arguments are evaluated. `withFile` receives the pending promise
  // and awaits it inside its `try`, so a rejected dialog is answered as a failure too.
  answer(
    'storage-export-to-file',
    (_event, { data, accountId }) =>
      withFile('storage-export-to-file', askForSettingsFile(accountId), (file) => exportSettingsFile(file, data)),
    failure,
  )
  answer(
    'storage-export-archive',
    (_event, { data, accountId, options }) =>
      withFile('storage-export-archive', askForArchive(accountId), (file) =>
        exportArchive(file, data, readBackupOptions(options), storageOf(accountId)),
      ),
    failure,
  )
  answer(
    'storage-import-from-file',
    (_event, { accountId }) =>
      withFile('storage-import-from-file', askForImport(), async (file) => {
        const imported = await importBackup(file, storageOf(accountId))
        // Only an archive that brought back stored settings gets here. The running listeners and
        // the system's login setting still follow the old values until they are told.
        if (imported.archiveSummary?.storeKeysRestored) {
          applySwitches()
          await applyStartAtLogin()
        }
        return imported
      }),
    failure,
  )
}

/**
 * Shared by all callers for the life of the process, so those arriving while the user is still
 * being asked wait for the same answer.
 */
let documentsOpened: Promise<unknown> | undefined

/**
 * The first access to the Documents folder makes macOS ask the user for permission, and lasts until they answer. It must
 * not block this process, or no key press would get through: see `KeyHook`.
 */
function inDocuments<Result>(useDataFiles: () => Result): Result | Promise<Result> {
  // Elsewhere the callback runs at once and its plain value is returned, so an error is thrown
  // directly instead of rejecting a promise.
  if (process.platform !== 'darwin') return useDataFiles()
  // A refusal is swallowed here on purpose: the promise still resolves, `useDataFiles` runs, and
  // its own file access decides what the caller gets.
  documentsOpened ??= readdir(app.getPath('documents')).catch(() => {})
  return documentsOpened.then(useDataFiles)
}

/** Every step runs. The page gets the first failure. */
function runAll(channel: string, ...steps: (() => void)[]) {
  const failures: unknown[] = []
  for (const step of steps) {
    try {
      // Steps must be synchronous. A promise returned here would not be awaited, and its rejection
      // would be neither logged nor reported.
      step()
    } catch (error) {
      console.error(`IPC ${channel} failed:`, error)
      failures.push(error)
    }
  }
  // Later failures are only logged. Counting the array rather than testing the error means that
  // even a thrown `undefined` counts as a failure.
  return failures.length ? failure(failures[0]) : SUCCESS
}

async function withFile<Extra>(
  channel: string,
  chosen: Promise<string | undefined>,
  use: (file: string) => Promise<Extra>,
) {
  try {
    const filePath = await chosen
    // An undefined or empty path means canceled, and `use` is not called. `SUCCESS` and `filePath`
    // are spread last, so keys of the same name in the result of `use` cannot replace them.
    return filePath ? { ...(await use(filePath)), ...SUCCESS, filePath } : CANCELED
  } catch (error) {
    console.error(`IPC ${channel} failed:`, error)
    return failure(error)
  }
}

/**
 * The other accounts' histories stay, and so does the network lock of Local mode. Without its start-at-login value this
 * would count as a new installation, which turns that on.
 */
function clearSettingsStore(accountId: string): void {
  // Everything to be kept must be read before `replaceAll`, since whatever is missing from the new
  // content is dropped.
  const content = settingsStore.readAll()
  const { localMode, autoLaunchEnabled } = content
  settingsStore.replaceAll({ ...otherAccountsHistory(content, accountId), localMode, autoLaunchEnabled })
  // Must follow the replacement, because the caret setting is read back from the store.
  applySwitches()
}

/** Applies the stored gesture and caret settings. The page re-registers the hotkeys itself. */
function applySwitches(): void {
  updateDoubleTapListener()
  onCaretContextSettingChanged(settingsStore.get(CARET_CONTEXT_SETTING_KEY))
}

/** The system has to be told: at the next start the stored value follows it. */
async function applyStartAtLogin(): Promise<void> {
  const restored = settingsStore.get('autoLaunchEnabled')
  // When the system already agrees, neither it nor the tray is touched. Otherwise the tray update
  // waits until the change has gone through.
  if (restored === isAutoLaunchEnabled()) return
  await setAutoLaunchEnabled(restored)
  requestTrayUpdate()
}

/**
 * Accepts `true` as well as the text 'true'. A missing value becomes 'undefined' and 1 becomes
 * '1', so both leave audio out. Entries of `categories` are passed on unchecked.
 */
const readBackupOptions = (options?: Partial<BackupOptions>): BackupOptions => ({
  includeAudio: String(options?.includeAudio) === 'true',
  categories: Array.isArray(options?.categories) ? options.categories : [],
})

const askForSettingsFile = (accountId: unknown) =>
  askWhereToSave(systemText('exportSettings'), 'Vudedir-settings', accountId, systemText('jsonFiles'), 'json')
const askForArchive = (accountId: unknown) =>
  askWhereToSave(systemText('exportArchive'), 'Vudedir-backup', accountId, systemText('archive'), 'zip')

async function askWhereToSave(title: string, name: string, accountId: unknown, kind: string, extension: string) {
  // Makes the id fit for a file name: ' team 1/b ' becomes 'team_1_b', giving
  // 'Vudedir-backup-team_1_b.zip'. Letters outside ASCII also turn into underscores, so different
  // ids can share a name. A blank or non-string id leaves out the hyphen as well:
  // 'Vudedir-backup.zip'.
  const suffix = typeof accountId === 'string' ? accountId.trim().replace(/[^\w-]/g, '_') : ''
  const { canceled, filePath } = await dialog.showSaveDialog({
    title,
    defaultPath: path.join(app.getPath('documents'), `${name}${suffix && `-${suffix}`}.${extension}`),
    filters: [{ name: kind, extensions: [extension] }],
  })
  // `withFile` takes undefined as the sign that the user canceled.
  return canceled ? undefined : filePath
}

/**
 * The second filter lets the user pick a file of any type, so `importBackup` cannot count on the
 * extension.
 */
async function askForImport() {
  const { canceled, filePaths } = await dialog.showOpenDialog({
    title: systemText('importBackup'),
    properties: ['openFile'],
    filters: [
      { name: systemText('backups'), extensions: ['zip', 'json'] },
      { name: systemText('allFiles'), extensions: ['*'] },
    ],
  })
  return canceled ? undefined : filePaths[0]
}
