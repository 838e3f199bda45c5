/** The snapshot of an account's data used by the data file and backups, and the result types of their channels. */
import type { Outcome } from './system'

export const DATA_CATEGORIES = {
  AI_BRAIN: 'ai_brain',
  VOCABULARY: 'vocabulary',
  HISTORY: 'history',
  SETTINGS: 'settings',
  USAGE: 'usage',
} as const
export type DataCategory = (typeof DATA_CATEGORIES)[keyof typeof DATA_CATEGORIES]

/** `services/localData/dataManager` lists the fields. Each is optional, and unknown ones are ignored. */
export type AppDataSnapshot = Record<string, unknown>

export const isJsonObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

type Check = (value: unknown) => boolean
const isText: Check = (value) => typeof value === 'string'
const listOf =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) && value.every(check)
const mapOf =
  (check: Check): Check =>
  (value) =>
    isJsonObject(value) && Object.values(value).every(check)

/** Restoring one of these in another shape would empty it or break its page. Single values fall back to their defaults. */
const COLLECTIONS: Record<string, Check> = {
  prompts: listOf((prompt) => isJsonObject(prompt) && isText(prompt.name) && isText(prompt.content)),
  askMemory: listOf(isText),
  customGlossary: mapOf(isText),
  smartGlossary: listOf(isText),
  customCommands: mapOf(isText),
  customCommandAliases: mapOf(listOf(isText)),
  transcriptionHistory: listOf((entry) => isJsonObject(entry) && ['number', 'string'].includes(typeof entry.timestamp)),
  languageHints: listOf(isText),
  usageStats: isJsonObject,
}

export const isAppDataSnapshot = (value: unknown): value is AppDataSnapshot =>
  isJsonObject(value) && Object.entries(value).every(isUsable)

export const withoutDamagedFields = (data: AppDataSnapshot): AppDataSnapshot =>
  Object.fromEntries(Object.entries(data).filter(isUsable))

function isUsable([name, value]: [string, unknown]): boolean {
  const check = Object.hasOwn(COLLECTIONS, name) ? COLLECTIONS[name] : undefined
  return value === undefined || !check || check(value)
}

export interface BackupOptions {
  includeAudio: boolean
  /** Empty for a full backup, which also holds the data file and the main process's settings. */
  categories: DataCategory[]
}

export interface BackupManifest {
  version: string
  exportedAt: string
  accountId: string | null
  categories: DataCategory[]
  includes: { settings: true; persistent: boolean; storeKeys: string[]; audioCount: number }
}

interface ArchiveSummary {
  manifest: Partial<BackupManifest> | null
  /** The account that made the backup. */
  accountId: string | null
  persistentRestored: boolean
  storeKeysRestored: number
  audioFilesRestored: number
  /** Left out, because no history entry names them. */
  audioFilesUnnamed: number
}

export type ImportedData =
  | { format: 'json'; data: AppDataSnapshot; archiveSummary?: undefined }
  | { format: 'archive'; data: AppDataSnapshot; archiveSummary: ArchiveSummary }

/** The result of a request that starts with a file dialog. */
export type FileOutcome<Extra = unknown> = Outcome<{ filePath: string } & Extra> | { canceled: true }

/** Why an import is refused. The page recognises these messages and translates them. */
export const IMPORT_ERRORS = {
  tooLarge: 'Archive is too large (max 500MB).',
  unpacksTooLarge: 'Archive decompressed size is too large.',
  /** The reason follows. */
  unreadable: 'Failed to read archive:',
  noSettings: 'Archive does not contain settings/settings.json.',
  invalidSettings: 'Settings file inside archive is invalid.',
  invalidManifest: 'Manifest inside archive is invalid.',
  invalidDataFile: 'Persistent storage payload inside archive is invalid.',
  invalidStore: 'Settings store payload inside archive is invalid.',
  invalidJson: 'Selected file is not valid JSON.',
} as const
