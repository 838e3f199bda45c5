/** Runs a backup, an import or a deletion, and returns the status to show. */
import type { TFunction } from 'i18next'
import { aggregateAllData, categoriesIn, isKeptHere, restoreAllData } from '../../../../services/localData/dataManager'
import { applyStoredHotkeys, wipeLocalData } from '../../../../services/localData/wipe'
import { isCloudProviderMode } from '../../../../services/providers'
import { getStorageNamespace } from '../../../../services/settings'
import { historyToChange } from '../../../../services/settings/accountHistory'
import { persistSnapshotNow } from '../../../../services/settings/persistentSnapshot'
import { raise } from '../../../../services/windowEvents'
import { type BackupOptions, IMPORT_ERRORS } from '../../../../shared/appData'

export interface StorageStatus {
  /**
   * These names are also used as alert variants and as method names of `toast`, so a new severity
   * has to exist there too.
   */
  severity: 'success' | 'warning' | 'error'
  message: string
  /** The system's or a library's own words, in English. */
  details?: string
}

/**
 * Bound to one key prefix, so the keys below are relative to `dataDialogs.status`.
 */
export type StatusTexts = TFunction<'settings', 'dataDialogs.status'>

const error = (message: string, details?: string): StorageStatus => ({ severity: 'error', message, details })
/**
 * Drops false and empty parts, so callers can write a condition in place of a sentence without
 * leaving double spaces.
 */
const sentences = (...texts: (string | false)[]) => texts.filter(Boolean).join(' ')

/** No status when the user cancels the file dialog. */
export async function exportBackup(t: StatusTexts, options: BackupOptions): Promise<StorageStatus | undefined> {
  // A backup without the history would look complete to the user.
  if (options.categories.includes('history') && !historyToChange().isRead) {
    // Returns before any data is gathered, so no file dialog opens.
    return error(t('backupFailedWith', { reason: t('historyLocked') }))
  }
  const data = aggregateAllData(options.categories)
  const answer = await window.desktopAPI.exportUserDataArchive(data, getStorageNamespace(), options)
  // The presence of the field is what counts, and it has to be tested first: only the other
  // answers have `success`.
  if ('canceled' in answer) return undefined
  if (!answer.success) return error(t('backupFailed'), answer.error)
  // This warning replaces the success text, so the saved parts are not listed.
  if (answer.isTooLargeToImport) return { severity: 'warning', message: t('backupTooLarge') }

  // The clip count comes from the manifest of the finished archive, while the categories come from
  // the user's choice.
  const { audioCount } = answer.manifest.includes
  const categories = options.categories
    .filter(isKeptHere)
    .map((category) => t(`categories.${category}`))
    .join(', ')
  // One clip with history and vocabulary gives "1 audio clip + History, Vocabulary". With 0 clips
  // the category list stands alone, and with neither the text is empty and the "Saved" sentence is
  // left out.
  const parts = [audioCount > 0 && t('audioClips', { count: audioCount }), categories].filter(Boolean).join(' + ')
  return { severity: 'success', message: sentences(t('backupCreated'), parts && t('saved', { parts })) }
}

export async function importBackup(t: StatusTexts): Promise<StorageStatus | undefined> {
  // Read before the file dialog opens, so the data goes to the account that asked for it even if
  // the account changes during the wait.
  const namespace = getStorageNamespace()
  const answer = await window.desktopAPI.importSettingsData(namespace)
  if ('canceled' in answer) return undefined
  if (!answer.success) return importFailure(t, answer.error)

  // A plain settings file brings no summary. The counts then become 0 and the other two stay
  // undefined, which skips their steps below.
  const {
    audioFilesRestored = 0,
    audioFilesUnnamed = 0,
    persistentRestored,
    storeKeysRestored,
  } = answer.archiveSummary ?? {}
  if (storeKeysRestored) applyStoredHotkeys()
  restoreAllData(answer.data, namespace)
  // The archive's own data file has replaced ours, and may be older than its settings.
  if (persistentRestored) void persistSnapshotNow()
  if (isCloudProviderMode()) raise('cloud-usage-refresh')

  // Categories are listed for an archive only. A settings file gets the short message.
  const categories = answer.format === 'archive' ? categoriesIn(answer.data) : []
  // A `storeKeysRestored` of 0 is falsy and is filtered out together with the false entries.
  const parts = [
    ...categories.map((category) => t(`categories.${category}`)),
    audioFilesRestored > 0 && t('audioClips', { count: audioFilesRestored }),
    persistentRestored && t('persistentStorage'),
    storeKeysRestored && t('hotkeys'),
  ]
    .filter(Boolean)
    .join(', ')
  const imported = t(answer.format === 'archive' ? 'archiveImported' : 'settingsImported')
  const leftOut = audioFilesUnnamed > 0 && t('audioClipsLeftOut', { count: audioFilesUnnamed })
  // Left-out recordings turn the result into a warning, although the import itself succeeded.
  return {
    severity: leftOut ? 'warning' : 'success',
    message: sentences(imported, parts && t('restored', { parts }), leftOut),
  }
}

/**
 * Known errors are recognised by how they begin, because text from a library may follow. That rest
 * is kept behind the translated beginning: an `unreadable` error ending in " cut off" gives the
 * translated reason plus " cut off".
 */
function importFailure(t: StatusTexts, message: string): StorageStatus {
  const refusals = Object.keys(IMPORT_ERRORS) as (keyof typeof IMPORT_ERRORS)[]
  const refusal = refusals.find((name) => message.startsWith(IMPORT_ERRORS[name]))
  // An unknown message is not translated. It goes into the details under a general text.
  if (!refusal) return error(t('importFailed'), message)
  const reason = t(`refusals.${refusal}`) + message.slice(IMPORT_ERRORS[refusal].length)
  return error(t('importFailedWith', { reason }))
}

export async function deleteLocalData(t: StatusTexts): Promise<StorageStatus> {
  // False means that some step failed. Other steps may have been carried out by then.
  const isComplete = await wipeLocalData()
  return isComplete ? { severity: 'success', message: t('deleted') } : error(t('deleteFailed'))
}
