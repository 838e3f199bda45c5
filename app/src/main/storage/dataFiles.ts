/** One file for each account in the user's documents, from which the main window can restore the account's data. */
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { type AppDataSnapshot, isAppDataSnapshot, isJsonObject } from '../../shared/appData'
import { errorCode } from '../../shared/errors'
import type { HistoryEntry } from '../../shared/historyEntry'
import { type Encryption, SIGNED_OUT_ACCOUNT_ID, sanitizeAccountId } from './historyStore'
import { removeNow } from './removeNow'
import { retryWhileLocked } from './retryWhileLocked'
import { writeFileAtomically } from './writeFileAtomically'

const FILE_NAME = 'app-data.json'

const SENSITIVE_KEYS = new Set([
  'apiKey',
  'api_key',
  'apiKeys',
  'api_keys',
  'geminiApiKey',
  'gemini_api_key',
  'openai_api_key',
  'openaiApiKey',
  '__secure__',
  'secure_api_key',
])

/** Top-level fields only: deeper down, "apiKey" may be a word of the user's glossary. */
export const sanitizePersistableData = (data: unknown): AppDataSnapshot =>
  isJsonObject(data) ? Object.fromEntries(Object.entries(data).filter(([name]) => !SENSITIVE_KEYS.has(name))) : {}

export type DataFiles = ReturnType<typeof createDataFiles>

/** Every operation is synchronous, so that a page's requests take effect in the order in which it sent them. */
export function createDataFiles(getRoot: () => string, encryption: Encryption) {
  const folderOf = (accountId: unknown) => path.join(getRoot(), 'accounts', sanitizeAccountId(accountId))
  /** The single file from versions without accounts. It is kept in sync with the signed-out account's file. */
  const legacyFilesOf = (accountId: unknown) =>
    sanitizeAccountId(accountId) === SIGNED_OUT_ACCOUNT_ID ? [path.join(getRoot(), FILE_NAME)] : []
  const filesOf = (accountId: unknown) => [path.join(folderOf(accountId), FILE_NAME), ...legacyFilesOf(accountId)]

  function parse(bytes: Buffer): unknown {
    try {
      if (encryption.isEncryptionAvailable()) return JSON.parse(encryption.decryptString(bytes))
    } catch {
      // It may have been written on a computer without encryption.
    }
    try {
      return JSON.parse(bytes.toString())
    } catch {
      // The parser's message would quote the user's text.
      throw new Error('The file is neither encrypted with the key of this computer nor plain JSON.')
    }
  }

  /** Files that cannot be used whole. The next write keeps a copy. */
  const damaged = new Set<string>()

  function keepIfDamaged(file: string, accountId: unknown): void {
    // It may have been deleted since.
    if (damaged.has(file) && existsSync(file)) {
      const keptAs = path.join(
        folderOf(accountId),
        `${FILE_NAME}.damaged-${new Date().toISOString().replaceAll(':', '-')}`,
      )
      copyFileSync(file, keptAs)
      console.warn(`Kept the damaged data file as ${keptAs}`)
    }
    damaged.delete(file)
  }

  const read = (file: string) => parse(retryWhileLocked(() => readFileSync(file)))

  return {
    /** The entries in the files of the accounts whose history is lost. Throws when one of these files cannot be read. */
    readHistories(isLost: (accountId: string) => boolean): HistoryEntry[] {
      const folder = path.join(getRoot(), 'accounts')
      // The signed-out account can have its legacy file only.
      const accounts = new Set([SIGNED_OUT_ACCOUNT_ID, ...(existsSync(folder) ? readdirSync(folder) : [])])
      const files = [...accounts]
        .filter(isLost)
        .flatMap(filesOf)
        .filter((file) => existsSync(file))
      const histories = files.map((file) => (read(file) as AppDataSnapshot | null)?.transcriptionHistory)
      return histories.flatMap((history) => (Array.isArray(history) ? history : []))
    },

    /** Empty when there is no readable file. */
    readData(accountId: unknown): AppDataSnapshot {
      for (const file of filesOf(accountId)) {
        try {
          const data = read(file)
          if (!isAppDataSnapshot(data)) damaged.add(file)
          if (isJsonObject(data)) return data
        } catch (error) {
          if (errorCode(error) === 'ENOENT') continue
          console.error(`Error processing storage file ${file}:`, error)
          damaged.add(file)
        }
      }
      return {}
    },

    writeData(data: unknown, accountId: unknown): void {
      const text = JSON.stringify(sanitizePersistableData(data))
      const content = encryption.isEncryptionAvailable() ? encryption.encryptString(text) : text
      mkdirSync(folderOf(accountId), { recursive: true })
      for (const file of filesOf(accountId)) {
        keepIfDamaged(file, accountId)
        writeFileAtomically(file, content)
      }
    },

    deleteData: (accountId: unknown): void => removeNow([folderOf(accountId), ...legacyFilesOf(accountId)]),
  }
}
