/** All accounts share one recordings folder. Only their histories say who owns a recording. */
import { readdirSync } from 'node:fs'
import path from 'node:path'
import type { AppDataSnapshot } from '../../shared/appData'
import { errorCode } from '../../shared/errors'
import { type HistoryEntry, recordingOf } from '../../shared/historyEntry'
import type { HistoryStore } from './historyStore'
import { removeNow } from './removeNow'

/** A damaged file can hold anything in place of an entry. */
export const recordingsOf = (entries: HistoryEntry[]): number[] => entries.filter(Boolean).map(recordingOf)

const namesOf = (recordings: number[]) => new Set(recordings.map((timestamp) => `transcript-${timestamp}.webm`))

export type AccountRecordings = ReturnType<typeof accountRecordings>

/**
 * A snapshot of the recordings from one account's point of view. `heldByOthers` lists recordings referenced by
 * histories that exist only in window storage or in data files. An unreadable data file may reference others that were
 * made until `unreadableUntil`.
 */
export function accountRecordings(
  folder: string,
  histories: HistoryStore,
  accountId: unknown,
  heldByOthers: number[] = [],
  unreadableUntil = 0,
) {
  const { own, others } = histories.readAllHistories(accountId)
  const ownNames = namesOf(recordingsOf(own.entries))
  const otherRecordings = [...recordingsOf(others.entries), ...heldByOthers]
  const otherNames = namesOf(otherRecordings)
  /** While another account's history cannot be read, it may reference any recording that is not this account's. */
  const isUsedByOthers = (name: string) =>
    otherNames.has(name) || ((!others.isComplete || unreadableUntil > 0) && !ownNames.has(name))

  function listFolder(): string[] {
    try {
      return readdirSync(folder)
    } catch (error) {
      if (errorCode(error) === 'ENOENT') return []
      throw error
    }
  }

  /** The recordings of a snapshot's entries, or of the stored ones if it holds no history. */
  const namesIn = ({ transcriptionHistory }: AppDataSnapshot) =>
    Array.isArray(transcriptionHistory) ? namesOf(recordingsOf(transcriptionHistory)) : ownNames
  const removeFiles = (names: string[]) => removeNow(names.map((name) => path.join(folder, name)))

  /** Looks them up in the folder, so that no timestamp from a page or a backup can address a file elsewhere. */
  function removeIfUnnamed(recordings: number[]): void {
    const names = namesOf(recordings)
    removeFiles(listFolder().filter((name) => names.has(name) && !ownNames.has(name) && !otherNames.has(name)))
  }

  return {
    folder,
    isUsedByOthers,

    /** Those that other accounts' entries name. */
    listOthers: () => otherRecordings,

    namesIn,

    /** Those of `namesIn` that exist. */
    list(snapshot: AppDataSnapshot): string[] {
      const names = namesIn(snapshot)
      return listFolder().filter((name) => names.has(name))
    },

    /** For the recordings of entries that the account has deleted. Another entry can name the same one. */
    removeDeleted: removeIfUnnamed,

    /** Removes those of the recordings that no history can name. */
    removeUnnamed(recordings: number[]): void {
      if (!own.isComplete || !others.isComplete) return
      removeIfUnnamed(recordings.filter((recording) => recording > unreadableUntil))
    },

    removeUnshared(): void {
      const names = listFolder()
      removeFiles(names.filter((name) => !isUsedByOthers(name)))
      if (names.length && !own.isComplete && !others.isComplete) {
        throw new Error('The histories cannot be decrypted, so the recordings of this account are not known.')
      }
    },
  }
}
