/** The files in the user's documents from which the main window can restore the accounts' data. */
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, statSync } from 'node:fs'
import path from 'node:path'
import { type AppDataSnapshot, isAppDataSnapshot, isJsonObject } from '../../shared/appData'
import { errorCode } from '../../shared/errors'
import type { HistoryEntry } from '../../shared/historyEntry'
import { type Encryption, SIGNED_OUT_ACCOUNT_ID, sanitizeAccountId } from './historyStore'
import { removeNow } from './removeNow'
import { retryWhileLocked } from './retryWhileLocked'
import { removeUnfinishedWrites, writeFileAtomically } from './writeFileAtomically'

/** The name that earlier versions gave the files of all computers. */
const EARLIER_NAME = 'app-data.json'
const MARKED_NAME = /^app-data-.+\.json$/
const KEPT_COPIES = 3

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

/**
 * Several computers can share the documents folder through a service such as OneDrive, and none can decrypt another's file. So each
 * computer has a file of its own, with its id in the name.
 * Every operation is synchronous, so that a page's requests take effect in the order in which it sent them.
 */
export function createDataFiles(getRoot: () => string, encryption: Encryption, computerId: string) {
  const folderOf = (accountId: unknown) => path.join(getRoot(), 'accounts', sanitizeAccountId(accountId))
  const ownFileOf = (accountId: unknown) => path.join(folderOf(accountId), `app-data-${computerId}.json`)
  const isOfAnotherComputer = (file: string) =>
    ![EARLIER_NAME, `app-data-${computerId}.json`].includes(path.basename(file))

  function earlierFilesOf(accountId: unknown): string[] {
    // The signed-out account also has one from before there were accounts. Versions with accounts kept the two equal.
    const isSignedOut = sanitizeAccountId(accountId) === SIGNED_OUT_ACCOUNT_ID
    const folders = [...(isSignedOut ? [getRoot()] : []), folderOf(accountId)]
    return folders.map((folder) => path.join(folder, EARLIER_NAME)).filter((file) => existsSync(file))
  }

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

  /** Undefined when the file is missing or unreadable. */
  function read(file: string): unknown {
    try {
      return parse(retryWhileLocked(() => readFileSync(file)))
    } catch (error) {
      const isExpected = errorCode(error) === 'ENOENT' || isOfAnotherComputer(file)
      if (!isExpected) console.error(`Error processing storage file ${file}:`, error)
    }
  }

  /** Files of this computer that could not be used whole, or not be looked for. The next write keeps a copy. */
  const damaged = new Set<string>()

  function keepIfDamaged(file: string): void {
    // It may have been deleted since.
    if (damaged.has(file) && existsSync(file)) {
      // Before the new copy is made: if the clock was set back, that one looks like the oldest.
      removeOldCopies(file, KEPT_COPIES - 1)
      const keptAs = `${file}.damaged-${new Date().toISOString().replaceAll(':', '-')}`
      copyFileSync(file, keptAs)
      console.warn(`Kept the damaged data file as ${keptAs}`)
    }
    // Not before there is a copy: the next write would replace the only one.
    damaged.delete(file)
  }

  /** Gives the file that an earlier version wrote on this computer its present name. */
  function takeOverEarlierFile(accountId: unknown): void {
    const own = ownFileOf(accountId)
    if (existsSync(own)) return
    for (const file of earlierFilesOf(accountId)) {
      const data = read(file)
      // The earliest versions named no computer, but no other one's file can be decrypted.
      if (!isJsonObject(data) || (data.writtenBy ?? computerId) !== computerId) continue
      try {
        retryWhileLocked(() => renameSync(file, own))
      } catch (error) {
        console.warn(`${file} keeps its earlier name:`, error)
      }
    }
  }

  /** This computer's file comes first, then the newest. */
  function filesOf(accountId: unknown): string[] {
    takeOverEarlierFile(accountId)
    const own = ownFileOf(accountId)
    const marked = pathsIn(folderOf(accountId)).filter((file) => MARKED_NAME.test(path.basename(file)) && file !== own)
    const others = [...earlierFilesOf(accountId), ...marked]
    return [own, ...others.sort((one, other) => writtenAt(other) - writtenAt(one))]
  }

  function filesToRead(accountId: unknown): string[] {
    try {
      return filesOf(accountId)
    } catch (error) {
      // The file may be there again at the next write.
      damaged.add(ownFileOf(accountId))
      throw error
    }
  }

  return {
    /**
     * The entries in the files of the accounts whose history is lost. A file of this computer that cannot be read may hold more, but
     * none that is newer than `unreadableUntil`.
     */
    readHistories(isLost: (accountId: string) => boolean): { entries: HistoryEntry[]; unreadableUntil: number } {
      let files: string[]
      try {
        const folders = pathsIn(path.join(getRoot(), 'accounts')).map((folder) => path.basename(folder))
        // The signed-out account can have its first file only.
        files = [...new Set([SIGNED_OUT_ACCOUNT_ID, ...folders])].filter(isLost).flatMap(filesOf)
      } catch (error) {
        // As on macOS while the user does not allow access to the Documents folder.
        console.warn('The data files cannot be listed:', error)
        return { entries: [], unreadableUntil: Number.POSITIVE_INFINITY }
      }
      const contents = files.map((file) => ({ file, data: read(file) }))
      const unreadable = contents.filter(({ file, data }) => data === undefined && !isOfAnotherComputer(file))
      return {
        entries: contents.flatMap(({ data }) => {
          const history = isJsonObject(data) && data.transcriptionHistory
          return Array.isArray(history) ? history : []
        }),
        unreadableUntil: Math.max(0, ...unreadable.map(({ file }) => writtenAt(file))),
      }
    },

    /** Empty when there is no readable file. Only the data of this computer has a `changeCount`. */
    readData(accountId: unknown): AppDataSnapshot {
      const own = ownFileOf(accountId)
      for (const file of filesToRead(accountId)) {
        const data = read(file)
        if (file === own && !isAppDataSnapshot(data)) damaged.add(file)
        if (!isJsonObject(data)) continue
        const { writtenBy: _writer, ...content } = data
        if (file !== own) delete content.changeCount
        return content
      }
      return {}
    },

    writeData(data: unknown, accountId: unknown): void {
      const text = JSON.stringify(sanitizePersistableData(data))
      const file = ownFileOf(accountId)
      mkdirSync(folderOf(accountId), { recursive: true })
      takeOverEarlierFile(accountId)
      keepIfDamaged(file)
      writeFileAtomically(file, encryption.isEncryptionAvailable() ? encryption.encryptString(text) : text)
      removeUnfinishedWrites(file)
      removeOldCopies(path.join(folderOf(accountId), EARLIER_NAME), KEPT_COPIES)
    },

    /** The files that only another computer can read stay: nothing else could restore its data. */
    deleteData(accountId: unknown): void {
      const kept = filesOf(accountId).filter((file) => isOfAnotherComputer(file) && read(file) === undefined)
      const isKept = (file: string) => kept.some((other) => file.startsWith(other))
      const folder = folderOf(accountId)
      const obsolete = kept.length ? pathsIn(folder).filter((file) => !isKept(file)) : [folder]
      removeNow([...obsolete, ...earlierFilesOf(accountId)])
    },
  }
}

/** The paths of what a folder holds. Empty when there is no such folder. */
function pathsIn(folder: string): string[] {
  try {
    return retryWhileLocked(() => readdirSync(folder)).map((name) => path.join(folder, name))
  } catch (error) {
    if (['ENOENT', 'ENOTDIR'].includes(errorCode(error) ?? '')) return []
    throw error
  }
}

function writtenAt(file: string): number {
  try {
    return statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0
  } catch {
    return Number.POSITIVE_INFINITY
  }
}

function removeOldCopies(file: string, kept: number): void {
  try {
    const copies = pathsIn(path.dirname(file)).filter((other) => other.startsWith(`${file}.damaged-`))
    removeNow(copies.sort().slice(0, Math.max(0, copies.length - kept)))
  } catch (error) {
    console.warn('Old copies of damaged data files stay for now:', error)
  }
}
