/**
 * The events that modules of one window raise for each other. They never leave the window: other windows hear of a change through
 * a settings update. Local mode loads this table, so it imports no cloud code, not even types.
 */
import type { RecordingMode } from '../shared/recordingState'
import type { SyncCategory } from '../shared/sync/syncPayloads'
import type { SyncStatus } from '../shared/sync/syncStatus'
import type { UserProfile } from '../shared/userProfile'
import type { ProviderMode } from './providers'

/** Each event with its detail; `undefined` for one that has none. */
export interface WindowEvents {
  // The account.
  /** In the main window only: the last moment at which a change is still stored for the account that leaves. */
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
  /** Data of the account has been saved on this device. */
  'local-data-saved': undefined
  /** An import, a restore or a wipe has replaced it. Whoever keeps a copy in memory reads it again. */
  'local-data-replaced': undefined
  /** Only a wipe: work that is still running for the account must end without saving. */
  'local-data-wiped': undefined
  'vudedir:ask-memory-updated': { memories: string[] }
  'transcription-history-updated': undefined
  /** The entries that the user deleted, for the account's other devices. */
  'transcription-history-deleted': { syncIds: string[] } | { all: true }
  /** The user cancelled an entry in flight: the run that works on it ends. */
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

  // Usage.
  'cloud-usage-refresh': undefined
  'usage-stats-updated': undefined
  /** The figures of the user's own keys; the two events above concern the managed cloud. */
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
