/** The engine's view of the account's lists and history. Pulled changes go through the same stores as the user's own. */
import { isJsonObject } from '../../shared/appData'
import type { ListCategory, SyncCategory, SyncEntries } from '../../shared/sync/syncPayloads'
import { historyToChange } from '../settings/accountHistory'
import { getAskMemories, saveAskMemories } from '../settings/askMemorySettings'
import {
  getCustomCommandAliases,
  getCustomCommands,
  saveCustomCommandAliases,
  saveCustomCommands,
} from '../settings/commandsSettings'
import {
  getCustomGlossary,
  getSmartGlossary,
  saveCustomGlossary,
  saveSmartGlossary,
} from '../settings/glossarySettings'
import { getTranscriptionHistory, saveTranscriptionHistory } from '../settings/historySettings'
import { persistSnapshotNow } from '../settings/persistentSnapshot'
import { storageGetOwnJSON } from '../settings/storageNamespace'
import { raise } from '../windowEvents'
import * as canonical from './desktopCanonical'
import { assertNamespace } from './syncAccount'
import type { SyncLocal } from './syncEngine'

/**
 * `read` gives the entries by key; `apply` takes the changed payloads first and the deleted keys
 * second, the order in which the stores pass them on.
 */
interface CategoryStore {
  read(): SyncEntries
  apply(upserts: unknown[], deletedKeys: string[]): void
}

/**
 * Each `apply` reads its list anew and merges the changes into it, so an edit made since the last
 * `read` is kept.
 */
const stores: Record<SyncCategory, CategoryStore> = {
  glossary: {
    read: () => canonical.glossaryToEntries(getSmartGlossary()),
    apply: (...changes) => saveSmartGlossary(canonical.applyGlossary(getSmartGlossary(), ...changes)),
  },
  replacement: {
    read: () => canonical.replacementsToEntries(getCustomGlossary()),
    apply: (...changes) => saveCustomGlossary(canonical.applyReplacements(getCustomGlossary(), ...changes)),
  },
  voice_command: {
    read: () => canonical.commandsToEntries(getCustomCommands(), getCustomCommandAliases()),
    apply(...changes) {
      // One entry spans two stores, so commands and aliases are computed together before either is
      // saved.
      const { commands, aliases } = canonical.applyCommands(getCustomCommands(), getCustomCommandAliases(), ...changes)
      saveCustomCommands(commands)
      saveCustomCommandAliases(aliases)
    },
  },
  ask_memory: {
    read: () => canonical.askMemoryToEntries(getAskMemories()),
    apply: (...changes) => saveAskMemories(canonical.applyAskMemory(getAskMemories(), ...changes)),
  },
  history: {
    read: () => canonical.historyToEntries(getTranscriptionHistory()),
    apply(...changes) {
      const { entries, isRead } = historyToChange()
      // A deletion would miss its entry, which would later be sent again. The next run pulls the same rows.
      if (!isRead) throw new Error('The stored history cannot be read at the moment')
      saveTranscriptionHistory(canonical.applyHistory(entries, ...changes))
      raise('transcription-history-updated')
    },
  },
}

/**
 * An empty list counts as stored: its entries were removed, not lost.
 */
const hasList = (key: string) => Array.isArray(storageGetOwnJSON(key))
const hasMap = (key: string) => isJsonObject(storageGetOwnJSON(key))

/** The getters return an empty list for a missing or damaged one, so this reads the storage directly. */
const isStored: Record<ListCategory, () => boolean> = {
  glossary: () => hasList('smart_glossary'),
  replacement: () => hasMap('custom_glossary'),
  // One lost map makes the whole category missing; otherwise lost aliases would pass for aliases
  // that the user removed.
  voice_command: () => hasMap('custom_commands') && hasMap('custom_command_aliases'),
  ask_memory: () => hasList('ask_memory'),
}

/**
 * One flag for the whole module is enough because `apply` is synchronous: it is set and cleared
 * before other code gets a turn.
 */
let applyingRemoteChanges = false

/** The events that the stores raise meanwhile announce no change of the user's. */
export const isApplyingRemoteChanges = () => applyingRemoteChanges

export function createLocal(namespace: string): SyncLocal {
  // Already resolved, so `flush` has nothing to wait for until something was applied.
  let snapshot = Promise.resolve()
  return {
    isMissing(category) {
      assertNamespace(namespace)
      return !isStored[category]()
    },
    read(category) {
      assertNamespace(namespace)
      return stores[category].read()
    },
    apply(category, upserts, deletedKeys) {
      assertNamespace(namespace)
      applyingRemoteChanges = true
      try {
        stores[category].apply(upserts, deletedKeys)
        // Started only after the store has changed, and not awaited, which keeps `apply`
        // synchronous. `flush` hands out the latest promise.
        snapshot = persistSnapshotNow()
        // Raised before the flag is cleared, so that listeners can still tell this from a user's
        // change.
        raise('e2ee-sync-applied', { categories: [category] })
      } finally {
        // Also runs when a store throws, as history may; a flag left on would hide the user's
        // later edits.
        applyingRemoteChanges = false
      }
    },
    flush: () => snapshot,
  }
}
