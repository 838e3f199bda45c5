import type { LocalActionRoute } from './localTextActions/route'
import type { ProviderMode } from './providerMode'

/** One question and answer of an Ask conversation. */
export interface AskTurn {
  /** Present on the turns of Ask in Local mode. */
  id?: string
  question: string
  answer: string
  /** Absent when the turn had no selected text. */
  selection?: string
  /** Milliseconds since the epoch, like every time in a history entry. Absent when the turn was read from an entry's text. */
  at?: number
  /** How Ask in Local mode answered the request. */
  route?: LocalActionRoute
  /** Which selection of the Local session the turn used. */
  selectionVersion?: number
}

type HistoryEntryStatus = 'pending' | 'regenerating' | 'completed' | 'failed' | 'cancelled'

/** An entry of an account's history: a dictation, an Ask exchange, a regeneration or a transcribed file. */
export interface HistoryEntry {
  /** The entry's key, unique within the list. */
  timestamp: number
  text: string
  /** A missing status reads as "completed". */
  status?: HistoryEntryStatus
  /** Machine code or English message of the failure. */
  error?: string | null
  updatedAt?: number
  /** Key of the saved recording; null when there is none. */
  audioTimestamp?: number | null
  serviceMode?: ProviderMode
  /** Made in Local mode: such an entry never leaves the device. */
  processedOn?: 'device'
  /** Absent for a dictation. Conversations come only from other platforms, through sync. */
  kind?: 'file' | 'context_action' | 'context_conversation'
  file?: {
    name: string
    provider: 'cloud' | 'local' | 'byok'
    sourceHash?: string
    verbatim?: true
    durationSeconds?: number
  }
  contextAction?: {
    prompt?: string
    selection?: string
    /** The replacement text of a rewrite. */
    result?: string
    action?: 'replace_selection'
  }
  contextConversation?: {
    sessionId: string | null
    /** Oldest first. */
    turns: AskTurn[]
  }
  /** Set when a regeneration takes the entry over: a dictation that still processes it then neither pastes nor writes it. */
  regenerationStartedAt?: number
  syncId?: string
  syncOrigin?: string
  /** Creation time on the other device, kept when the timestamp had to move. */
  syncCreatedAt?: number
}

const HISTORY_PROCESSED_ON_DEVICE = 'device'

/** Whether the entry was made on this device and must never leave it. */
export const isOnDeviceHistoryEntry = ({ processedOn, serviceMode, file }: Partial<HistoryEntry>): boolean =>
  processedOn === HISTORY_PROCESSED_ON_DEVICE || serviceMode === 'local' || file?.provider === 'local'

/** The key of the entry's recording, if there is one. The earliest entries do not name theirs: it has their own timestamp. */
export const recordingOf = ({ timestamp, audioTimestamp }: HistoryEntry): number => audioTimestamp || timestamp

/** The id of an entry across all devices of its account. */
export const historySyncId = ({ syncId, timestamp }: Pick<HistoryEntry, 'syncId' | 'timestamp'>): string =>
  syncId || `desktop-${timestamp}`

/** A new or changed entry, or the deletion of one. */
export type HistoryChange = HistoryEntry | { timestamp: number; isDeleted: true }

/** A copy of the list with the changes made, oldest entry first. */
export function withChanges(list: HistoryEntry[], changes: HistoryChange[]): HistoryEntry[] {
  const entries = new Map(list.map((entry) => [entry?.timestamp, entry]))
  for (const change of changes) {
    if ('isDeleted' in change) entries.delete(change.timestamp)
    else if (!isLeftOver(change, entries.get(change.timestamp))) entries.set(change.timestamp, change)
  }
  return [...entries.values()].sort((one, other) => one?.timestamp - other?.timestamp)
}

/** A pending entry is only ever new. If its dictation has ended, the application died before it could remove the change. */
const isLeftOver = ({ status }: HistoryEntry, stored?: HistoryEntry) =>
  status === 'pending' && stored !== undefined && stored.status !== 'pending'
