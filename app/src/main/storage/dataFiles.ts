/** The files in the user's documents from which the main window can restore the accounts' data. */
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, statSync } from 'node:fs'
import path from 'node:path'
import { type AppDataSnapshot, isAppDataSnapshot, isJsonObject } from '../../shared/appData'
import { errorCode } from '../../shared/errors'
import type { HistoryEntry } from '../../shared/historyEntry'
import { type Encryption, SIGNED_OUT_ACCOUNT_ID, sanitizeAccountId } from './historyStore'
import { removeNow } from './removeNow'
import { retryWhileLocked } from './retryWhileLocked'
import { removeUnfinishedWrites, writeFileAtomically } from './writeFileAtomically'

const FILE_NAME = 'app-data.json'
/** Includes what other computers write beside that file, and the copies that sync services make of conflicting versions. */
const DATA_FILE = /^app-data.*\.json$/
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
 * Several computers can share the documents folder through a service such as OneDrive, and none can decrypt another's file. So a file
 * that cannot be read here or names another computer stays as it is, and this one writes a file with its id in the name beside it.
 * Every operation is synchronous, so that a page's requests take effect in the order in which it sent them.
 */
export function createDataFiles(
  getRoot: () => string,
  encryption: Encryption,
  computerId: string,
  renewComputerId: () => string,
) {
  let id = computerId
  const folderOf = (accountId: unknown) => path.join(getRoot(), 'accounts', sanitizeAccountId(accountId))
  const fileOf = (accountId: unknown) => path.join(folderOf(accountId), FILE_NAME)
  const fileBeside = (accountId: unknown) => path.join(folderOf(accountId), `app-data-${id}.json`)
  /** The signed-out account also has one from before there were accounts, which is kept equal to its present one. */
  const firstFilesOf = (accountId: unknown) =>
    sanitizeAccountId(accountId) === SIGNED_OUT_ACCOUNT_ID ? [path.join(getRoot(), FILE_NAME)] : []
  const namesAnotherComputer = (file: string) => ![FILE_NAME, `app-data-${id}.json`].includes(path.basename(file))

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

  const open = (file: string) => parse(retryWhileLocked(() => readFileSync(file)))

  /** Undefined when the file is missing or unreadable. */
  function read(file: string): unknown {
    try {
      return open(file)
    } catch (error) {
      const isExpected = errorCode(error) === 'ENOENT' || namesAnotherComputer(file)
      if (!isExpected) console.error(`Error processing storage file ${file}:`, error)
    }
  }

  /** The earliest versions named no computer, but no other one's file can be decrypted. */
  const isOwn = (data: unknown): data is AppDataSnapshot => isJsonObject(data) && (data.writtenBy ?? id) === id

  /** Files that this computer may have written and could not use whole, or not find. The next write keeps a copy. */
  const damaged = new Set<string>()

  function keepIfDamaged(file: string, accountId: unknown): void {
    // It may have been deleted since.
    if (damaged.has(file) && existsSync(file)) {
      // In the account's folder, so that a deletion finds it.
      const name = path.join(folderOf(accountId), path.basename(file))
      // Before the new copy is made: if the clock was set back, that one looks like the oldest.
      removeOldCopies(name, KEPT_COPIES - 1)
      const keptAs = `${name}.damaged-${new Date().toISOString().replaceAll(':', '-')}`
      copyFileSync(file, keptAs)
      console.warn(`Kept the damaged data file as ${keptAs}`)
    }
    // Not before there is a copy: the next write would replace the only one.
    damaged.delete(file)
  }

  function replace(file: string, content: string | Uint8Array, accountId: unknown): void {
    keepIfDamaged(file, accountId)
    writeFileAtomically(file, content)
    removeUnfinishedWrites(file)
  }

  /** The file as the last write left it. While it is the same, it need not be read before the next one, however long it is. */
  let written: string | undefined

  function fileToWrite(accountId: unknown, lastCount: number): string {
    const beside = fileBeside(accountId)
    // Then no write opens the other computer's file again: this process would wait while OneDrive downloads it.
    const file = isPresent(beside) ? beside : fileOf(accountId)
    if (!isPresent(file) || stateOf(file) === written) return file
    const data = read(file)
    if (isOwn(data)) {
      if (Number(data.changeCount ?? 0) <= lastCount) return file
      // Only a computer that was set up from a copy of this one, with its id, can have written that.
      id = renewComputerId()
    }
    return fileBeside(accountId)
  }

  /** The newest comes first. */
  const inOrder = (files: string[]) => files.sort((one, other) => writtenAt(other) - writtenAt(one))

  function filesOf(accountId: unknown): string[] {
    const files = pathsIn(folderOf(accountId)).filter((file) => DATA_FILE.test(path.basename(file)))
    return inOrder([...files, ...firstFilesOf(accountId).filter(isPresent)])
  }

  return {
    /**
     * The entries in the files of the accounts whose history is lost. A file of this computer that cannot be read may hold more, but
     * none that is newer than `unreadableUntil`.
     */
    readHistories(isLost: (accountId: string) => boolean): { entries: HistoryEntry[]; unreadableUntil: number } {
      let accounts: { file: string; data: unknown }[][]
      try {
        const folders = pathsIn(path.join(getRoot(), 'accounts')).map((folder) => path.basename(folder))
        // The signed-out account can have its first file only.
        const lost = [...new Set([SIGNED_OUT_ACCOUNT_ID, ...folders])].filter(isLost)
        accounts = lost.map((accountId) => filesOf(accountId).map((file) => ({ file, data: read(file) })))
      } catch (error) {
        // As on macOS while the user does not allow access to the Documents folder.
        console.warn('The data files cannot be listed:', error)
        return { entries: [], unreadableUntil: Number.POSITIVE_INFINITY }
      }
      const unreadable = accounts
        // Beside a file of this computer, those that it cannot read belong to others.
        .filter((files) => !files.some(({ data }) => isOwn(data)))
        .flat()
        .filter(({ file, data }) => data === undefined && !namesAnotherComputer(file))
      return {
        entries: accounts.flat().flatMap(({ data }) => {
          const history = isJsonObject(data) && data.transcriptionHistory
          return Array.isArray(history) ? history : []
        }),
        unreadableUntil: Math.max(0, ...unreadable.map(({ file }) => writtenAt(file))),
      }
    },

    /** Empty when there is no readable file. Only the data of this computer has a `changeCount`. */
    readData(accountId: unknown): AppDataSnapshot {
      for (const file of inOrder([fileOf(accountId), fileBeside(accountId), ...firstFilesOf(accountId)])) {
        const data = read(file)
        if (!isAppDataSnapshot(data)) damaged.add(file)
        if (isOwn(data)) return withoutWriter(data)
      }
      const others = filesOf(accountId).map(read).filter(isJsonObject)
      // A sync service renames one of two files that two computers wrote under the same name.
      const renamed = others.find(isOwn)
      if (renamed) return withoutWriter(renamed)
      // As after the loss of the settings folder, and with it of the id.
      const { changeCount: _count, ...content } = withoutWriter(others[0] ?? {})
      return content
    },

    /** `lastCount` is the `changeCount` that this computer wrote last. An import does not know it. */
    writeData(data: unknown, accountId: unknown, lastCount = Number.POSITIVE_INFINITY): void {
      mkdirSync(folderOf(accountId), { recursive: true })
      const file = fileToWrite(accountId, lastCount)
      const text = JSON.stringify({ ...sanitizePersistableData(data), writtenBy: id })
      const content = encryption.isEncryptionAvailable() ? encryption.encryptString(text) : text
      replace(file, content, accountId)
      written = stateOf(file)
      removeOldCopies(fileOf(accountId), KEPT_COPIES)
      if (file !== fileOf(accountId)) return
      try {
        const firstFiles = firstFilesOf(accountId).filter((first) => !isPresent(first) || isOwn(read(first)))
        for (const first of firstFiles) replace(first, content, accountId)
      } catch (error) {
        console.warn('An older copy of the data file stays for now:', error)
      }
    },

    /** The files that only another computer can read stay: nothing else could restore its data. */
    deleteData(accountId: unknown): void {
      const beside = fileBeside(accountId)
      // Where nothing can be decrypted, the file counts as this computer's, unless that has written one beside it.
      const canTell = encryption.isEncryptionAvailable() || existsSync(beside)
      let failure: unknown
      const kept = filesOf(accountId).filter((file) => {
        if (file === beside) return false
        try {
          open(file)
          return false
        } catch (error) {
          if (namesAnotherComputer(file)) return true
          if (!errorCode(error)) return canTell
          // Locked, for example. It may be this computer's, so the user has to know that it stays.
          failure = error
          return true
        }
      })
      const isKept = (file: string) => kept.some((other) => file.startsWith(other))
      const folder = folderOf(accountId)
      const obsolete = kept.length ? pathsIn(folder) : [folder]
      removeNow([...obsolete, ...firstFilesOf(accountId)].filter((file) => !isKept(file)))
      if (failure) throw failure
    },
  }
}

const withoutWriter = ({ writtenBy: _writer, ...content }: AppDataSnapshot): AppDataSnapshot => content

const isPresent = (file: string) => pathsIn(path.dirname(file)).includes(file)

/** The paths of what a folder holds. Empty when there is no such folder. */
function pathsIn(folder: string): string[] {
  try {
    // Before macOS 14, "app-data.json" is called ".app-data.json.icloud" until iCloud has downloaded it.
    const names = retryWhileLocked(() => readdirSync(folder)).map((name) => name.replace(/^\.(.+)\.icloud$/, '$1'))
    return names.map((name) => path.join(folder, name))
  } catch (error) {
    if (['ENOENT', 'ENOTDIR'].includes(errorCode(error) ?? '')) return []
    throw error
  }
}

function stateOf(file: string): string {
  const { mtimeMs, size } = statSync(file, { throwIfNoEntry: false }) ?? {}
  return `${file} ${mtimeMs} ${size}`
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
