/**
 * Events between the modules of one window. Other windows are notified through settings updates instead. Local mode
 * loads this table, so it must not import cloud code, not even types.
 */
import type { RecordingMode } from '../shared/recordingState'
import type { SyncCategory } from '../shared/sync/syncPayloads'
import type { SyncStatus } from '../shared/sync/syncStatus'
import type { UserProfile } from '../shared/userProfile'
import type { ProviderMode } from './providers'

/** Each event with its detail; `undefined` for one that has none. */
export interface WindowEvents {
  // The account.
  /** Main window only: the last chance to store a change for the outgoing account. */
  'storage-namespace-leaving': undefined
  'storage-namespace-changed': string
  'profile-updated': UserProfile
  'vudedir-explicit-sign-out': undefined
  'vudedir:first-name-updated': { name: string | null }
  'vudedir:preferred-region-changed': string | undefined
  'preferred-region-changed': string | undefined

  // Settings.
  'settings-changed': undefined
  'provider-mode-changed': ProviderMode
  'prompts-changed': undefined
  'local-speech-language-changed': string
  'hotkeys-changed': { recordHotkey?: string } | undefined
  'vudedir-preferred-microphone-changed': undefined
  'vudedir-warm-microphone-setting-changed': { enabled: boolean }

  // The account's data.
  /** Account data has been saved on this device. */
  'local-data-saved': undefined
  /** An import, restore or wipe has replaced the data. Modules that cache it must read it again. */
  'local-data-replaced': undefined
  /** Only a wipe: work that is still running for the account must end without saving. */
  'local-data-wiped': undefined
  'vudedir:ask-memory-updated': { memories: string[] }
  'transcription-history-updated': undefined
  /** The entries that the user deleted, for the account's other devices. */
  'transcription-history-deleted': { syncIds: string[] } | { all: true }
  /** The user cancelled an entry that is being processed, so its run must stop. */
  'history-entry-cancelled': { timestamp: number }
  /** The search for lost history entries ended without finding any. */
  'history-restore-finished': undefined

  // Encrypted sync.
  'e2ee-sync-status': SyncStatus
  /** Changes from another device have been stored. */
  'e2ee-sync-applied': { categories: SyncCategory[] }

  // Local mode.
  /** The speech model was downloaded or removed. */
  'local-model-changed': undefined

  // Recording.
  'vudedir:toggle-recording': { isRecording: boolean; mode: RecordingMode }
  'vudedir:recording-cancelled': { wasRecording: boolean; source: string }

  /** An answer has opened in the Ask window. */
  'ask-answer-shown': undefined

  // Usage.
  'cloud-usage-refresh': undefined
  'usage-stats-updated': undefined
  /** Own-key usage; the two events above are for the managed cloud. */
  'divediruz-usage-stats-updated': undefined
  'local-dictation-usage-updated': undefined
}

export type WindowEventName = keyof WindowEvents

type DetailArgument<Detail> = undefined extends Detail ? [detail?: Detail] : [detail: Detail]

/** The listeners have run when this returns. */
export function raise<Name extends WindowEventName>(name: Name, ...[detail]: DetailArgument<WindowEvents[Name]>): void {
  window.dispatchEvent(new CustomEvent(name, { detail }))
}

/** Listens for one event or several. Returns a function that stops listening. */
export function on<Name extends WindowEventName>(
  names: Name | readonly Name[],
  listener: (detail: WindowEvents[Name]) => void,
): () => void {
  const target = window
  const list: readonly string[] = typeof names === 'string' ? [names] : names
  // The browser turns a missing detail into null.
  const handle = (event: Event) => listener((event as CustomEvent).detail ?? undefined)
  for (const name of list) target.addEventListener(name, handle)
  return () => {
    for (const name of list) target.removeEventListener(name, handle)
  }
}
