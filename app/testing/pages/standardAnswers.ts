/** The default replies of the main process's stand-in. Add whatever a page needs in order to open. */

import { environmentFor } from '../../../scripts/localServices'
import type { Servers } from '../../../servers/start'
import { version } from '../../package.json'
import { createContextSessionStore } from '../../src/shared/contextSession'
import { withChanges } from '../../src/shared/historyEntry'
import { readHotkey } from '../../src/shared/hotkeys'
import { type AutoLaunchSupport, DEFAULT_APP_UPDATER_STATE } from '../../src/shared/system'
import type { UiLanguage } from '../../src/shared/uiLanguage'
import { answerLocalModels } from './localModels'
import type { MainProcess } from './mainProcess'

const SUCCESS = { success: true } as const
export const LOGIN_ITEM: AutoLaunchSupport = {
  mode: 'login-item',
  togglable: true,
  enabled: true,
  managedExternally: false,
  startupTaskState: null,
  blockedByUser: false,
}

/**
 * Must run before a test sets answers of its own, because the last handler set for a channel wins.
 * A request without a handler is rejected by `receive`, while a one-way message without one is
 * merely recorded.
 */
export function giveStandardAnswers(main: MainProcess, servers: Servers): void {
  main.answer('public-runtime-config:get', () => environmentFor(servers))
  main.answer('local-mode:get-startup-active', () => false)
  // Echoes the requested state and remembers nothing: the startup answer above stays false.
  main.answer('local-mode:set-active', (enabled) => ({ enabled, blocked: 0, recent: [] }))
  main.answer('local-asr:preload', () => ({ deferred: true }))
  main.answer('local-asr:unload', () => {})
  main.answer('get-platform', () => 'linux')
  main.answer('get-processor', () => 'x64')
  main.answer('get-app-version', () => version)
  main.answer('shell-open-external', () => SUCCESS)
  main.answer('drain-main-analytics-events', () => [])
  main.answer('request-microphone-access', () => ({ success: true, status: 'unsupported' }))
  main.answer('get-is-recording', () => false)
  main.answer('unfinished-recording:read', () => undefined)
  main.answer('begin-service-mode-switch', () => true)
  main.answer('get-auto-launch-enabled', () => true)
  main.answer('set-auto-launch-enabled', (isOn) => isOn)
  main.answer('get-auto-launch-support', () => LOGIN_ITEM)
  main.answer('app-updater:get-state', () => ({ ...DEFAULT_APP_UPDATER_STATE, phase: 'unsupported' }))
  main.answer('set-audio-ducking', () => SUCCESS)
  main.answer('insert-text-and-wait', () => true)

  // These four pass a message on to every attached window, the sender included. Nothing is written
  // to `store` here, so a test that needs the value there must set it itself.
  main.answer('settings-update', (key, value) => main.send('settings-update', key, value))
  main.answer('send-transcription-status', (...report) => main.send('transcription-status', ...report))
  main.answer('prompts-changed', () => main.send('prompts-changed'))
  main.answer('broadcast-hotkey-change', () => main.send('hotkey-changed'))

  main.answer('ask-window:get-mode', () => 'cloud')
  main.answer('local-actions:get-state', () => null)
  main.answer('ask-window:get-layout', () => ({ userSized: false, minimized: false }))
  // A new session store for each request, so the answer is its initial snapshot whatever happened
  // before.
  main.answer('context-session:get-state', () => ({
    ...createContextSessionStore().getSnapshot(),
    insertionState: { targetId: null, inserting: false },
  }))

  answerSettings(main)
  answerSecrets(main)
  answerHistory(main)
  answerSyncKeys(main)
  answerDataFiles(main)
  answerRecordings(main)
  answerScreen(main)
  answerLocalModels(main)
}

/**
 * Taking `answer` out of the object works because it uses its closure and not `this`. The same
 * holds for the functions below.
 */
function answerSettings({ answer, store }: MainProcess): void {
  // `Map.set` returns the map, so this is true for any value, even false or undefined.
  const save = (key: string, value: unknown) => Boolean(store.set(key, value))
  answer('get-hotkey', (key) => store.get(key) as never)
  answer('save-hotkey', save)
  answer('get-hotkey-refusal', () => undefined)
  // Passes the stored value through `readHotkey`, whereas `get-hotkey` returns what is stored as
  // it is.
  answer('get-record-hotkey', () => readHotkey('recordHotkey', store.get('recordHotkey')))
  answer('get-ui-language', () => (store.get('uiLanguage') as UiLanguage) ?? '')
  answer('set-ui-language', (language) => save('uiLanguage', language))
}

/**
 * Changes the `secrets` object in place and never replaces it, so what a test or the opener writes
 * to `main.secrets` is what the page reads next, and the other way round.
 */
function answerSecrets({ answer, secrets }: MainProcess): void {
  const save = (changes: Partial<typeof secrets>): true => {
    Object.assign(secrets, changes)
    return true
  }
  answer('secure-store:get-api-key', () => secrets.openAiKey)
  answer('secure-store:set-api-key', (openAiKey) => save({ openAiKey }))
  answer('secure-store:clear-api-key', () => save({ openAiKey: '' }))
  answer('secure-store:get-gemini-api-key', () => secrets.geminiKey)
  answer('secure-store:set-gemini-api-key', (geminiKey) => save({ geminiKey }))
  answer('secure-store:clear-gemini-api-key', () => save({ geminiKey: '' }))
  answer('secure-store:get-session', () => secrets.session)
  // Turns undefined into null, the one value that stands for no session in `secrets`.
  answer('secure-store:set-session', (session) => save({ session: session ?? null }))
  answer('secure-store:clear-session', () => save({ session: null }))
  // Not kept: writing reports success, and reading gives null all the same.
  answer('secure-store:get-auth-state', () => null)
  answer('secure-store:set-auth-state', () => true)
  answer('secure-store:clear-auth-state', () => true)
}

function answerHistory({ answer, histories }: MainProcess): void {
  // Kept in the window storage only, which each test fills itself.
  answer('durable-values:read', () => ({}))
  // Reports success but stores nothing, in line with the empty object that a read returns.
  answer('durable-values:write', () => true)
  // An account without a history reads as an empty list, so the handlers below need no check for
  // it.
  const read = (accountId: string) => histories.get(accountId) ?? []
  // Takes the account id and the complete new list, which replaces the old one. Every change to a
  // history goes through here.
  const write = (...entry: Parameters<typeof histories.set>) => ({ success: Boolean(histories.set(...entry)) })
  answer('get-transcription-history', read)
  answer('get-transcription-history-sync', read)
  answer('set-transcription-history', write)
  answer('change-transcription-history', (accountId, changes) =>
    write(accountId, withChanges(read(accountId), changes)),
  )
  answer('read-lost-transcription-history', () => ({}))
  answer('clear-transcription-history', (accountId) => write(accountId, []))
  answer('delete-recordings-of-entries', () => SUCCESS)
  answer('add-transcription-to-history', (accountId, entry) => void write(accountId, [entry, ...read(accountId)]))
  // Removes every entry with this timestamp: from 1, 2, 2, deleting 2 leaves 1. The saved audio in
  // `recordings` stays, and an unknown timestamp changes nothing.
  answer('delete-transcription-from-history', (accountId, timestamp) => {
    const others = read(accountId).filter((entry) => entry.timestamp !== timestamp)
    write(accountId, others)
  })
}

/**
 * A missing key is answered with null, and clearing one that does not exist succeeds too.
 */
function answerSyncKeys({ answer, syncKeys }: MainProcess): void {
  answer('sync-key:get', (accountId) => syncKeys.get(accountId) ?? null)
  answer('sync-key:set', (accountId, dataKey) => ({ success: Boolean(syncKeys.set(accountId, dataKey)) }))
  answer('sync-key:clear', (accountId) => {
    syncKeys.delete(accountId)
    return SUCCESS
  })
}

function answerDataFiles({ answer, dataFiles, histories, store }: MainProcess): void {
  answer('storage-read', ({ accountId }) => dataFiles.get(accountId) ?? {})
  answer('storage-write', ({ data, accountId }) => {
    // The round trip through JSON stores a separate copy with only what a JSON file could hold: `{
    // a: 1, b: undefined }` becomes `{ a: 1 }`.
    dataFiles.set(accountId, JSON.parse(JSON.stringify(data)))
    return SUCCESS
  })
  answer('storage-delete', ({ accountId }) => {
    dataFiles.delete(accountId)
    return SUCCESS
  })
  // Empties the settings of the whole device, `uiLanguage` included, but only the history of the
  // given account. Its data file stays until `storage-delete`.
  answer('storage-clear-settings-store', ({ accountId }) => {
    store.clear()
    histories.delete(accountId)
    return SUCCESS
  })
}

function answerRecordings({ answer, recordings }: MainProcess): void {
  answer('audio-save', (audio, timestamp) => {
    // A view may cover only part of its buffer, so its offset and length must be kept: a view of 4
    // bytes at offset 8 in a buffer of 16 is stored as those 4 bytes, not all 16.
    const isView = ArrayBuffer.isView(audio)
    recordings.set(
      timestamp,
      isView ? new Uint8Array(audio.buffer, audio.byteOffset, audio.byteLength) : new Uint8Array(audio),
    )
    // The path is only a label made from the timestamp; no file is written.
    return { success: true, path: `/audio/${timestamp}` }
  })
  answer('audio-load', (timestamp) => {
    // Absent audio is a regular answer with `success: false`, not a rejection. A recording of zero
    // bytes still counts as found, since even an empty array is truthy.
    const audioBlob = recordings.get(timestamp)
    return audioBlob ? { success: true, audioBlob } : { success: false, error: 'Audio file not found' }
  })
  answer('audio-list', () => [...recordings.keys()])
  answer('audio-list-others', () => [])
  answer('audio-delete-unnamed', () => SUCCESS)
  // Succeeds even if there is no recording with this timestamp.
  answer('audio-delete', (timestamp) => {
    recordings.delete(timestamp)
    return SUCCESS
  })
  answer('audio-delete-all', () => {
    recordings.clear()
    return SUCCESS
  })
  answer('audio-cleanup-old', () => SUCCESS)
}

/**
 * One screen of 1920 × 1080 at the origin, whose work area is the full screen. Both display
 * requests return the same object, so the microphone is on the primary display. Null for the
 * window bounds and positions means there are none to report.
 */
function answerScreen({ answer }: MainProcess): void {
  const size = { width: 1920, height: 1080 }
  const bounds = { x: 0, y: 0, ...size }
  const display = { workAreaSize: size, workArea: bounds, bounds }
  answer('get-primary-display', () => display)
  answer('get-microphone-display', () => display)
  answer('get-display-bounds', () => [bounds])
  answer('get-mouse-cursor-position', () => ({ x: 0, y: 0 }))
  answer('get-microphone-window-position', () => null)
  answer('get-microphone-window-bounds', () => null)
  answer('get-microphone-hidden-state', () => false)
  answer('get-prompt-dropdown-window-bounds', () => null)
  answer('get-prompt-submenu-state', () => ({ kind: null, visible: false }))
}
