/**
 * Every channel between a page and the main process, declared once with its arguments, its result and the windows that
 * may use it. The bridge, the handlers and the pages take their types from these tables.
 */

import type { AppDataSnapshot, BackupManifest, BackupOptions, FileOutcome, ImportedData } from './appData'
import type * as Ask from './ask'
import type { LocalAskTurnToSave } from './askHistory'
import type { FileSourceStat } from './fileTranscription'
import type { HistoryChange, HistoryEntry } from './historyEntry'
import type { HotkeyRefusal } from './hotkeys'
import type * as LocalAsk from './localActions'
import type * as Asr from './localAsr'
import type * as Llm from './localLlm'
import type { LocalNetworkLockStats } from './localMode'
import type { ModelState } from './localModels'
import type { MainSettings, PageReadableKey, PageWritableKey } from './mainSettings'
import type { PromptDropdownPosition, PromptSubmenuRequest, PromptSubmenuState } from './promptWindows'
import type {
  MainAnalyticsEvent,
  RecordingMode,
  RecordingOptions,
  RecordingOrigin,
  RecordingStatePayload,
  TriggerSource,
  UnfinishedRecording,
} from './recordingState'
import type { DisplayInfo, Point, Rectangle, Size } from './screen'
import type { SettingsUpdateName } from './settingsUpdates'
import type { AuthDeepLinkPayload, AuthState, AuthStateNonce, PublicRuntimeConfig, StoredAuthSession } from './signIn'
import type {
  AccessibilityStatus,
  AppUpdaterState,
  AutoLaunchSupport,
  MicrophoneAccessResult,
  Outcome,
  StreamingTokenAnswer,
  SystemNotificationAnswer,
  SystemNotificationRequest,
} from './system'
import type { ToastPayload } from './toastPayload'
import type { TranscriptionStatusReport } from './transcriptionStatus'
import type { UiLanguage } from './uiLanguage'

/**
 * The names that the tables below can put in a channel's list of windows. `from` accepts nothing
 * else, so a misspelled window does not compile. A name added here is at once covered by each
 * channel with an empty list, but by a restricted channel only after that channel lists it. For
 * example, 'get-display-bounds' lists 'main' and 'microphone', so 'ask' is outside it. No list
 * names 'promptDropdown' or 'promptSubmenu': the channels open to these two windows are those with
 * an empty list, so restricting such a channel can cut them off.
 */
export type WindowName = 'main' | 'microphone' | 'promptDropdown' | 'promptSubmenu' | 'tooltip' | 'ask'

// biome-ignore lint/suspicious/noExplicitAny: any signature may stand here; `unknown` arguments would accept none.
type Signature = (...args: any[]) => unknown

/**
 * One entry of the tables: a list that exists at run time and a signature that exists only in the
 * types. TypeScript compares types by structure, so the signature needs a member to live in.
 * Without `call`, a channel that returns a boolean and one that returns a string would be
 * interchangeable, and a mix-up between them would compile. The member is optional because `from`
 * builds objects that hold `windows` alone. Code that runs can therefore read the list but cannot
 * learn a channel's arguments or result from its entry, and must check the received values by
 * other means.
 */
interface Channel<Call extends Signature> {
  /** The windows that may use the channel. Empty means every window of the application. */
  windows: readonly WindowName[]
  /** Never set: it only carries the signature for the compiler. */
  call?: Call
}

/**
 * Builds one table entry. The signature is given as the type argument and the windows as ordinary
 * arguments: `from<() => boolean>()` yields `{ windows: [] }`, and `from<() => void>('ask')`
 * yields `{ windows: ['ask'] }`. Leaving out the names opens the channel to every window rather
 * than to none, so a channel meant for one window must name it. The signature cannot be inferred,
 * since no parameter mentions it. An entry without it would fall back to `Signature`, whose
 * arguments are `any` and whose result is `unknown`, and the compiler would then accept any
 * arguments for that channel.
 */
const from = <Call extends Signature>(...windows: WindowName[]): Channel<Call> => ({ windows })

/** A record that the receiving side reads field by field. */
type Fields = Record<string, unknown>

/** Asynchronous requests from a page. */
export const requests = {
  // Recording state
  'begin-service-mode-switch': from<() => boolean>(),
  'get-is-recording': from<() => boolean>(),
  'toggle-is-recording': from<(options: Pick<RecordingOptions, 'mode' | 'triggerSource'>) => boolean>(),
  'drain-main-analytics-events': from<() => MainAnalyticsEvent[]>(),

  // Insertion into the focused application
  'insert-text-and-wait': from<(text: string, timing: Fields) => boolean>('main', 'microphone'),

  // Windows
  'get-microphone-window-position': from<() => Point | null>(),
  'get-microphone-window-bounds': from<() => Rectangle | null>(),
  'get-microphone-hidden-state': from<() => boolean>(),
  'get-prompt-dropdown-window-bounds': from<() => Rectangle | null>(),
  'get-prompt-submenu-state': from<() => PromptSubmenuState>(),

  // The system's settings and permissions
  'open-system-audio-settings': from<() => Outcome>(),
  'open-system-microphone-settings': from<() => Outcome>(),
  'open-system-accessibility-settings': from<() => Outcome>(),
  'request-microphone-access': from<() => MicrophoneAccessResult>(),
  'get-accessibility-status': from<() => AccessibilityStatus>(),

  // Main settings
  /** Returns the raw stored value, which `readMainSetting` validates. */
  'get-hotkey': from<(key: PageReadableKey) => unknown>(),
  'save-hotkey': from<(key: PageWritableKey, value: MainSettings[PageWritableKey]) => boolean>(),
  'get-ui-language': from<() => UiLanguage | ''>(),
  'set-ui-language': from<(language: string) => boolean>(),

  // System
  'get-mouse-cursor-position': from<() => Point>('main', 'microphone'),
  'get-primary-display': from<() => DisplayInfo>('main', 'microphone'),
  'get-microphone-display': from<() => DisplayInfo>('main', 'microphone'),
  'get-display-bounds': from<() => Rectangle[]>('main', 'microphone'),
  'get-platform': from<() => NodeJS.Platform>(),
  /** The computer's, also when the application is a translated one. */
  'get-processor': from<() => NodeJS.Architecture>('main'),
  'get-hotkey-refusal': from<(accelerator: string) => HotkeyRefusal | undefined>('main', 'microphone'),
  'get-record-hotkey': from<() => string>(),
  'get-app-version': from<() => string>(),
  'get-auto-launch-enabled': from<() => boolean>(),
  'set-auto-launch-enabled': from<(enabled: boolean) => boolean>('main'),
  'get-auto-launch-support': from<() => AutoLaunchSupport>(),
  'open-auto-launch-settings': from<() => boolean>('main'),
  'shell-open-external': from<(link: string) => Outcome>('main', 'microphone', 'tooltip', 'ask'),
  'set-audio-ducking': from<(duck: boolean) => Outcome>(),
  'system-notification:show': from<(notification: SystemNotificationRequest) => SystemNotificationAnswer>('main'),
  'assemblyai:create-streaming-token': from<(options: Fields) => StreamingTokenAnswer>(),
  'soniox:add-key-to-next-handshake': from<(key: string) => void>('main'),

  // Saved recordings
  'audio-save': from<
    (
      audio: ArrayBuffer | ArrayBufferView,
      timestamp: number,
      source?: { mimeType?: string; filePath?: string },
    ) => Outcome<{ path: string }>
  >('main', 'microphone'),
  'audio-load': from<(timestamp: number) => Outcome<{ audioBlob: Uint8Array }>>('main', 'microphone'),
  'audio-list': from<() => number[]>('main'),
  /** The recordings that the entries of all other accounts name. */
  'audio-list-others': from<(accountId: string) => number[]>('main'),
  /** Deletes those of the given recordings that no account's entry names. */
  'audio-delete-unnamed': from<(recordings: number[]) => Outcome>('main'),
  'audio-delete': from<(timestamp: number) => Outcome>('main', 'microphone'),
  'audio-cleanup-old': from<(keep?: number) => Outcome>('main', 'microphone'),
  'audio-delete-all': from<() => Outcome>('main'),
  'unfinished-recording:read': from<() => UnfinishedRecording | undefined>('main'),

  // Credential store
  'secure-store:get-api-key': from<() => string>('main', 'microphone'),
  'secure-store:set-api-key': from<(key: string) => true>('main'),
  'secure-store:clear-api-key': from<() => true>('main'),
  'secure-store:get-gemini-api-key': from<() => string>('main', 'microphone'),
  'secure-store:set-gemini-api-key': from<(key: string) => true>('main'),
  'secure-store:clear-gemini-api-key': from<() => true>('main'),
  'secure-store:get-gateway-token': from<() => string>('main'),
  'secure-store:set-gateway-token': from<(token: string) => true>('main'),
  'secure-store:get-session': from<() => StoredAuthSession | null>('main', 'microphone'),
  'secure-store:set-session': from<(session?: StoredAuthSession | null) => boolean>('main', 'microphone'),
  'secure-store:clear-session': from<() => boolean>('main', 'microphone'),
  'secure-store:get-auth-state': from<() => AuthStateNonce | null>('main'),
  'secure-store:set-auth-state': from<(state: string) => true>('main'),
  'secure-store:clear-auth-state': from<() => true>('main'),

  // Updater
  'app-updater:get-state': from<() => AppUpdaterState>('main'),
  'app-updater:set-feed-url': from<(feedUrl: string) => AppUpdaterState>('main'),
  'app-updater:check-and-download': from<() => AppUpdaterState>('main'),
  'app-updater:quit-and-install': from<() => boolean>('main'),

  // Transcription history
  'get-transcription-history': from<(accountId: string) => HistoryEntry[]>('main', 'microphone'),
  'set-transcription-history': from<(accountId: string, history: HistoryEntry[]) => { success: boolean }>(
    'main',
    'microphone',
  ),
  'change-transcription-history': from<(accountId: string, changes: HistoryChange[]) => { success: boolean }>('main'),
  /** The data file's content if the stored history is missing, as after damage to the settings file; otherwise nothing. */
  'read-lost-transcription-history': from<(accountId: string) => AppDataSnapshot>('main'),
  'clear-transcription-history': from<(accountId: string) => { success: boolean }>('main', 'microphone'),
  /** For entries that the account has deleted. A recording that another entry names too stays. */
  'delete-recordings-of-entries': from<(accountId: string, recordings: number[]) => Outcome>('main'),

  // Local data, backup, sync key
  'storage-read': from<(account: { accountId: string }) => AppDataSnapshot | null>('main'),
  /** `lastCount` is the `changeCount` of the data that this computer wrote last. */
  'storage-write':
    from<(snapshot: { data: AppDataSnapshot; accountId: string; lastCount?: number }) => Outcome>('main'),
  'storage-delete': from<(account: { accountId: string; keptRecordings?: number[] }) => Outcome>('main'),
  'storage-clear-settings-store': from<(account: { accountId: string }) => Outcome>('main'),
  'storage-export-to-file': from<(snapshot: { data: AppDataSnapshot; accountId?: string }) => FileOutcome>('main'),
  'storage-export-archive':
    from<
      (archive: {
        /**
         * The page hands over the data to export, as it does for 'storage-export-to-file'; the
         * account's id alone is not enough for this request. The way back differs:
         * 'storage-import-from-file' takes only the account and answers with the imported data.
         */
        data: AppDataSnapshot
        /**
         * Optional here and in 'storage-export-to-file', while 'storage-read', 'storage-write' and
         * 'storage-delete' require it. A handler for the two exports has to cope with a request
         * that names no account, and must not share code with the others that takes the id for
         * granted.
         */
        accountId?: string
        /**
         * May be left out, so the receiving side has to settle on its own choices when the page
         * states none. On success the answer pairs the manifest with `isTooLargeToImport`: an
         * export can be written and still be marked as one that cannot be imported again, so
         * success alone does not tell the page that the archive can be restored.
         */
        options?: BackupOptions
      }) => FileOutcome<{ manifest: BackupManifest; isTooLargeToImport: boolean }>
    >('main'),
  'storage-import-from-file': from<(account: { accountId: string }) => FileOutcome<ImportedData>>('main'),
  'sync-key:get': from<(accountId: string) => string | null>('main'),
  'sync-key:set': from<(accountId: string, dataKey: string) => { success: boolean }>('main'),
  'sync-key:clear': from<(accountId: string) => { success: true }>('main'),

  // File transcription
  'file-export:save': from<(file: { name: string; data: ArrayBuffer }) => FileOutcome>('main'),
  'file-export:show-in-folder': from<(filePath: string) => boolean>('main'),
  'file-source:stat': from<(filePath: string) => FileSourceStat>('main'),
  /** The next piece of the file from the given byte; empty at the end. */
  'file-source:read': from<(filePath: string, start: number) => Uint8Array<ArrayBuffer> | null>('main'),

  // Local mode: speech
  'local-mode:set-active': from<(active: boolean) => LocalNetworkLockStats>('main', 'microphone'),
  'local-mode:get-network-stats': from<() => LocalNetworkLockStats>('main', 'microphone'),
  'local-asr:get-status': from<() => { models: Asr.LocalModelDescription[] }>('main', 'microphone'),
  'local-asr:download-model': from<(modelId?: string) => Asr.LocalModelDescription>('main'),
  'local-asr:cancel-download': from<(modelId?: string) => void>('main'),
  'local-asr:delete-model': from<(modelId?: string) => Asr.LocalModelDescription>('main'),
  'local-asr:benchmark': from<(modelId?: string) => Asr.LocalAsrBenchmark>('main'),
  'local-asr:preload': from<
    (modelId?: string, glossaryTerms?: readonly string[]) => Asr.LocalAsrLoad | { deferred: true }
  >('main', 'microphone'),
  'local-asr:unload': from<() => void>('main', 'microphone'),
  'local-asr:dev-long-chunk': from<
    (action: 'status' | 'download' | 'enable' | 'disable') => { enabled: boolean; state: ModelState['state'] }
  >('main', 'microphone'),
  'local-asr:start-session': from<
    (session: { sessionId: string } & Asr.RecognitionOptions) => Asr.LocalAsrSessionStart
  >('main', 'microphone'),
  'local-asr:end-session': from<(sessionId: string) => Asr.LocalAsrResult>('main', 'microphone'),
  'local-asr:transcribe-recording': from<(recording: { pcm: Asr.Pcm } & Asr.RecognitionOptions) => Asr.LocalAsrResult>(
    'main',
    'microphone',
  ),

  // Local mode: text
  'local-llm:get-status': from<() => Llm.LocalLlmOverview>('main', 'ask'),
  'local-llm:select-model': from<(modelId: string) => Llm.LocalLlmOverview>('main'),
  'local-llm:download-model': from<(modelId: string) => Llm.LocalLlmDescription>('main'),
  'local-llm:cancel-download': from<(modelId: string) => void>('main'),
  'local-llm:delete-model': from<(modelId: string) => Llm.LocalLlmDescription>('main'),
  'local-llm:benchmark': from<(modelId: string) => Llm.LocalLlmBenchmark>('main'),
  'local-llm:preload': from<(warmUp: { prompt?: string | null }) => boolean>('main'),
  'local-llm:apply-prompt': from<(job: Llm.LocalPromptJob) => Llm.LocalPromptAnswer>('main'),
  'local-llm:cancel-prompt': from<(requestId: string) => void>('main'),

  // Ask in Local mode
  'local-actions:get-state': from<() => LocalAsk.LocalActionsState | null>('ask'),
  'local-actions:run': from<(request: LocalAsk.LocalActionRequest) => boolean>('ask'),
  'local-actions:insert': from<(sessionId: string, turnId: string) => boolean>('ask'),
  'local-actions:reopen': from<(conversation: LocalAsk.SavedLocalConversation) => boolean>('main'),
  'local-actions:voice-result': from<(result: LocalAsk.LocalVoiceResult) => void>('main'),

  // Ask
  'context-session:get-payload': from<(runId?: string) => Ask.ContextPayload>('main'),
  'context-session:get-state': from<() => Ask.ContextSessionSnapshot & { insertionState: Ask.InsertionState }>(),
  'context-session:record-answer': from<(answer: Ask.AnswerToRecord) => Ask.RecordedAnswer>('main'),
  'context-session:bind-history-entry': from<(timestamp: number) => boolean>('main'),
  'context-session:reopen': from<(conversation: Ask.SavedConversation) => { sessionId: string | null }>('main'),
  'ask-window:get-layout': from<() => Ask.AskWindowLayout>('ask'),
  'ask-window:get-mode': from<() => Ask.AskMode>('ask'),
  'ask-window:insert': from<(sessionId: string, answerId: string) => Ask.InsertionResult>('ask'),
}

/** One-way messages from a page. */
export const messages = {
  // Recording state
  'end-service-mode-switch': from<() => void>(),
  'set-is-recording': from<(value: boolean, options?: RecordingOptions) => void>(),
  'set-dictation-blocked': from<(blocked: boolean) => void>(),
  'set-main-analytics-ready': from<(ready: boolean) => void>(),
  'auth-state-update': from<(state: AuthState) => void>('main'),
  'cancel-recording': from<(request: { source?: TriggerSource }) => void>('main', 'microphone', 'tooltip'),

  // Insertion into the focused application
  'insert-text': from<(text: string, timing: Fields) => void>('main', 'microphone'),
  'live-timing-log': from<(event: string, timing: Fields) => void>('main', 'microphone'),

  // Floating microphone window
  'set-microphone-window-position': from<(x: number, y: number) => void>(),
  'set-microphone-window-size': from<(width: number, height: number) => void>(),
  'set-microphone-window-opacity': from<(opacity: number) => void>(),
  'set-microphone-ignore-mouse-events': from<(ignore: boolean, options?: { forward?: boolean }) => void>(),
  'set-microphone-pointer-tracking': from<(enabled: boolean) => void>('microphone'),
  'reset-microphone-position': from<() => void>(),
  'sync-window-position': from<() => void>(),
  'open-microphone-language-menu': from<() => void>(),
  'update-frequency': from<(level: number) => void>('main', 'microphone'),

  // Prompt menu and submenu
  'show-prompt-dropdown': from<(position: Rectangle) => void>(),
  'hide-prompt-dropdown': from<() => void>(),
  'set-prompt-dropdown-window-visibility': from<(visible: boolean) => void>(),
  'set-prompt-dropdown-window-position': from<(x: number, y: number) => void>(),
  'set-prompt-dropdown-window-size': from<(width: number, height: number) => void>(),
  'set-prompt-dropdown-window-bounds': from<(x: number, y: number, width: number, height: number) => void>(),
  'set-prompt-dropdown-window-shape': from<(shape: Rectangle[]) => void>(),
  'prompt-dropdown-height': from<(height: number) => void>(),
  'show-prompt-submenu': from<(request: PromptSubmenuRequest) => void>(),
  'hide-prompt-submenu': from<(options?: { focusDropdown?: boolean }) => void>(),

  // Tooltip window
  'set-tooltip-window-position': from<(x: number, y: number) => void>(),
  'set-tooltip-window-size': from<(width: number, height: number) => void>(),
  'set-tooltip-window-visibility': from<(visible: boolean) => void>(),
  'tooltip-content': from<(notice: ToastPayload) => void>(),

  // Main window
  'minimize-main-window': from<() => void>(),
  'maximize-restore-main-window': from<() => void>(),
  'close-main-window': from<() => void>(),
  'open-audio-settings-panel': from<() => void>(),
  'open-settings-panel': from<(route?: string) => void>(),

  // Relayed from one window to the others
  'send-transcription-status': from<(...report: TranscriptionStatusReport) => void>(),
  'prompts-changed': from<() => void>(),
  /** The value is any JSON value. Each receiver validates the settings that it uses. */
  'settings-update': from<(key: SettingsUpdateName, value: unknown) => void>(),
  'broadcast-hotkey-change': from<() => void>(),

  // System
  'reregister-shortcuts': from<() => void>('main'),
  'set-shortcuts-suspended': from<(suspended: boolean) => void>('main'),
  'set-onboarding-active': from<(active: boolean) => void>(),
  'quit-app': from<() => void>('main'),
  'app-updater:set-tray-badge': from<(available: boolean) => void>('main'),
  'app-updater:set-dictation-busy': from<(isBusy: boolean) => void>('main'),

  // Saved recordings
  'unfinished-recording:add': from<(origin: RecordingOrigin, piece: ArrayBuffer) => void>('main'),
  'unfinished-recording:remove': from<(runId: string) => void>('main'),

  // Transcription history
  'add-transcription-to-history': from<(accountId: string, entry: HistoryEntry) => void>('main', 'microphone'),
  'delete-transcription-from-history': from<(accountId: string, timestamp: number) => void>('main', 'microphone'),

  // Local mode
  'local-asr:audio': from<(sessionId: string, pcm: Asr.Pcm) => void>('main', 'microphone'),
  'local-asr:cancel-session': from<(sessionId: string) => void>('main', 'microphone'),
  'local-actions:history-namespace': from<(namespace: string) => void>('main'),
  'local-actions:set-context': from<(sessionId: string, enabled: boolean) => void>('ask'),
  'local-actions:toggle-voice': from<() => void>('ask'),
  'local-actions:cancel': from<() => void>('ask'),

  // Ask
  'context-session:request-regenerate': from<(timestamp: number) => void>('main', 'microphone'),
  'context-session:report-status': from<(status: Ask.AskStatusReport) => void>('main'),
  'context-session:open-recents': from<() => void>('main', 'microphone'),
  'context-session:recents': from<(recents: Ask.AskRecentItem[]) => void>('main'),
  'ask-window:ready': from<() => void>('ask'),
  'ask-window:dismiss': from<() => void>('ask'),
  'ask-window:toggle-followup': from<() => void>('ask'),
  'ask-window:submit-text': from<(text: string) => void>('ask'),
  'ask-window:copy': from<(text: string) => void>('ask'),
  'ask-window:set-height': from<(height: number) => void>('ask'),
  'ask-window:rendered': from<(height?: number) => void>('ask'),
  'ask-window:set-minimized': from<(minimized: boolean) => void>('ask'),
  'ask-window:resize-start': from<() => void>('ask'),
  'ask-window:resize': from<(edge: Ask.ResizeEdge, dx: number, dy: number) => void>('ask'),
  'ask-window:resize-end': from<() => void>('ask'),
  'ask-window:request-recents': from<() => void>('ask'),
  'ask-window:open-recent': from<(timestamp: number) => void>('ask'),
  'ask-window:new-conversation': from<() => void>('ask'),
}

/** Synchronous requests, which block the page. Only for values that it needs before it can render. */
export const syncRequests = {
  'local-mode:get-startup-active': from<() => boolean>(),
  'public-runtime-config:get': from<() => Partial<PublicRuntimeConfig>>(),
  'durable-values:read': from<() => Record<string, string>>('main'),
  /** Null removes a value. Answers whether the file has been written. */
  'durable-values:write': from<(changes: Record<string, string | null>) => boolean>('main'),
  /** Null: the history cannot be read at the moment. */
  'get-transcription-history-sync': from<(accountId: string) => HistoryEntry[] | null>('main', 'microphone'),
}

/** What the main process sends to a page: each message with its arguments. */
export interface WindowMessages {
  // Recording
  'toggle-recording': [isRecording: boolean, mode: RecordingMode, payload: RecordingStatePayload]
  'transcription-status': TranscriptionStatusReport
  'main-analytics-event': [event: MainAnalyticsEvent]
  'cancel-recording': [request: { source: TriggerSource; localActionId?: string }]
  'prewarm-microphone': [gesture: { armedAt: number }]
  'frequency-data': [level: number]
  'regenerate-latest-transcript': []
  'paste-latest-transcript': []
  'add-to-glossary': [selection: string]
  'double-tap-debug': [entry: { message: string; payload: Fields }]

  // Application
  'deep-link-auth': [payload: AuthDeepLinkPayload]
  'system-power-event': [event: 'suspend' | 'resume']
  'navigate-to': [route: string]
  'settings-update': [key: SettingsUpdateName, value: unknown]
  'hotkey-changed': []
  'prompts-changed': []
  'sign-out-request': []
  'main-window-hidden': [isHidden: boolean]
  'open-feedback': [feedback: { category: string; source: string }]
  'system-notification-click': [notification: { id: string }]
  'app-update-reveal': []
  'app-updater-state': [state: AppUpdaterState]

  // Floating microphone window, prompt menu and submenu, tooltip window
  'microphone-pointer-update': [pointer: { near: true; cursor: Point; bounds: Rectangle } | { near: false }]
  'update-window-position': [position: Point]
  'reset-position': []
  'open-language-menu': []
  'prompt-dropdown-visibility': [visible: boolean]
  'prompt-dropdown-position': [position: PromptDropdownPosition]
  'prompt-dropdown-size-update': [size: Size]
  'prompt-dropdown-height-update': [height: number]
  'prompt-submenu-state': [state: PromptSubmenuState]
  'tooltip-content': [notice: ToastPayload | undefined]

  // Local mode
  'local-asr:download-progress': [progress: Asr.LocalAsrDownloadEvent]
  'local-asr:partial': [partial: Asr.LocalAsrPartial]
  'local-asr:session-error': [failure: Asr.LocalAsrSessionError]
  'local-llm:download-progress': [progress: { id: string } & Llm.LocalLlmStatus]
  'local-llm:status-changed': []
  'local-actions:state': [state: LocalAsk.LocalActionsState | null]
  'local-actions:save-turn': [turn: LocalAskTurnToSave]
  'local-actions:show-conversation': []

  // Ask
  'context-session:state': [snapshot: Ask.ContextSessionSnapshot]
  'context-session:analytics': [event: MainAnalyticsEvent]
  'context-session:regenerate-entry': [timestamp: number]
  'context-session:submit-text-followup': [text: string]
  'context-session:recents-request': [isLocalMode: boolean]
  'ask:mode': [mode: Ask.AskMode]
  'ask:insertion-state': [state: Ask.InsertionState]
  'ask:show-recents': []
  'ask:recents': [recents: Ask.AskRecentItem[]]
  'ask:layout': [layout: Ask.AskWindowLayout]
  'ask:answer': [answer: Ask.AskAnswer]
  'ask:status': [status: Ask.AskStatus]
  'ask:recording': [recording: { isRecording: boolean; isPrompt: boolean }]
  'ask:conversation': [conversation: Ask.AskConversation]
  'ask:reset': []
}

/**
 * Taken from the table itself, so a new channel needs no second declaration, and a renamed one
 * breaks the code that still uses the old name through this type. This works because `requests`
 * has no type annotation: its keys stay literal names and each entry keeps its own signature.
 * Annotating it as a record of strings would lose both. The signatures state the plain result, not
 * a promise: 'get-app-version' is declared as returning a string although the page asks
 * asynchronously. Code that types the page's side from this table has to add the promise itself.
 */
export type Requests = typeof requests
/**
 * Each signature in this table returns void, so the sender learns nothing about success. Where the
 * page needs the outcome there has to be a request: 'insert-text' is a message, while
 * 'insert-text-and-wait' answers with a boolean. Some names, such as 'cancel-recording' and
 * 'tooltip-content', also stand in `WindowMessages`. Those are separate declarations for the
 * opposite direction and may differ: a page may leave out the `source` of 'cancel-recording', but
 * the main process has to send one and may add a `localActionId`. Changing one side does not
 * change the other.
 */
export type Messages = typeof messages
/**
 * Here the declared result is what the page gets directly, with no promise around it. Two results
 * need care. 'get-transcription-history-sync' may answer null, unlike 'get-transcription-history',
 * which is declared to return an array. Treating that null as an empty history would confuse
 * unreadable entries with none, and a later save could then overwrite them.
 * 'public-runtime-config:get' answers with a partial object, so each of its fields may be
 * undefined. In 'durable-values:write', changes of `{ a: 'x', b: null }` store `a` and remove `b`,
 * and a false answer means that the file was not written.
 */
export type SyncRequests = typeof syncRequests
/**
 * Gets the signature back out of a table entry, so that other types can be built from it.
 * `CallOf<Requests['get-app-version']>` is `() => string`, and
 * `Parameters<CallOf<Messages['insert-text']>>` is the list of `text` and `timing`. Given a union
 * of entries, it works on each member and returns the union of their signatures, so look up a
 * single key first to keep a channel's arguments tied to its result. Anything that is not a
 * channel gives `never`. That includes the entries of `WindowMessages`, which are argument lists
 * already and need no unwrapping.
 */
export type CallOf<Entry> = Entry extends Channel<infer Call> ? Call : never
