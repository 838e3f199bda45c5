/** Everything that a page can ask of the main process, apart from sign-in and the user's own keys. */

import { webUtils } from 'electron'
import type { AppDataSnapshot, BackupOptions } from '../shared/appData'
import type { Messages } from '../shared/channels'
import { errorWith } from '../shared/errors'
import type { TriggerSource } from '../shared/recordingState'
import {
  ask,
  askSync,
  type Callback,
  eventSubscription,
  message,
  raiseListenerLimit,
  request,
  signal,
  singleSubscription,
  subscription,
  tell,
  unsubscribe,
} from './calls'

/**
 * An open record for values that are passed on as they are. Its values are `unknown`, so code that
 * wants to read one must check its type first.
 */
type Fields = Record<string, unknown>

/**
 * Derived from the object below, so a member that is added, renamed or retyped there changes this
 * type with it. There is no second list to keep in step.
 */
export type DesktopAPI = ReturnType<typeof createDesktopAPI>

/**
 * Members that pass their arguments on unchanged are built from a channel name alone, and the
 * channel tables give them their types. A function is written out where arguments get a default,
 * are converted, checked or packed into one record. Building the object sends nothing and
 * registers no listener; that happens when a page calls a member.
 */
export const createDesktopAPI = (isLocalModeActive: boolean) => ({
  _initEmitterLimits: raiseListenerLimit,
  removeListener: unsubscribe,
  // The union type is gone at run time, when a page could pass any string, so the names are
  // compared again. Another name is dropped without an error. A further channel has to be added to
  // both the type and the comparison.
  send: (channel: 'set-dictation-blocked' | 'set-onboarding-active', value: boolean) => {
    // The page names the channel here, so only these two pass.
    if (channel === 'set-dictation-blocked' || channel === 'set-onboarding-active') tell(channel, value)
  },

  // Recording
  onToggleRecording: singleSubscription(eventSubscription('toggle-recording')),
  getIsRecording: request('get-is-recording'),
  // Without an argument the main process still gets an object, `{}`. The default replaces
  // undefined only, so a null would be sent as null.
  toggleIsRecording: (options: { triggerSource?: TriggerSource } = {}) => ask('toggle-is-recording', options),
  setIsRecording: message('set-is-recording'),
  // Sent one way: the page gets no promise and does not learn from this call whether a recording
  // was cancelled. `onCancelRecording` listens on a channel of the same name in the opposite
  // direction.
  cancelRecording: (payload: { source?: TriggerSource } = {}) => tell('cancel-recording', payload),
  onCancelRecording: eventSubscription('cancel-recording'),
  onPrewarmMicrophone: eventSubscription('prewarm-microphone'),
  updateFrequency: message('update-frequency'),
  onFrequencyData: subscription('frequency-data'),
  setAudioDucking: request('set-audio-ducking'),
  beginServiceModeSwitch: request('begin-service-mode-switch'),
  endServiceModeSwitch: message('end-service-mode-switch'),

  // From speech to text in the focused application
  insertText: (text: string, timing: Fields = {}) => tell('insert-text', text, timing),
  // Takes the same arguments as `insertText`, but returns a promise that settles with the main
  // process's answer. Use this one where the next step depends on the outcome.
  insertTextAndWait: (text: string, timing: Fields = {}) => ask('insert-text-and-wait', text, timing),
  // Sent without waiting for an answer, so that measuring does not hold up the steps being
  // measured.
  logLiveTiming: (event: string, timing: Fields = {}) => tell('live-timing-log', event, timing),
  sendTranscriptionStatus: message('send-transcription-status'),
  onTranscriptionStatus: eventSubscription('transcription-status'),
  onRegenerateLatestTranscript: signal('regenerate-latest-transcript'),
  onPasteLatestTranscript: signal('paste-latest-transcript'),
  onAddToGlossary: eventSubscription('add-to-glossary'),
  onDoubleTapDebug: eventSubscription('double-tap-debug'),

  // Analytics of the main process
  setMainAnalyticsReady: (ready: boolean) => tell('set-main-analytics-ready', Boolean(ready)),
  drainMainAnalyticsEvents: request('drain-main-analytics-events'),
  onMainAnalyticsEvent: subscription('main-analytics-event'),

  // The active account and other values that must survive a power cut
  readDurableValues: () => askSync('durable-values:read'),
  // Synchronous, like the read above: the page's script stands still until the main process
  // answers. No other code of the page can run between the write and its result, but frequent
  // calls would make the page stutter.
  writeDurableValues: (changes: Record<string, string | null>) => askSync('durable-values:write', changes),

  // Transcription history
  getTranscriptionHistory: request('get-transcription-history'),
  // Blocks the page until the whole history has arrived, so a long one costs noticeable time.
  // `getTranscriptionHistory` gets its answer through a promise and leaves the page responsive.
  getTranscriptionHistorySync: (accountId: string) => askSync('get-transcription-history-sync', accountId),
  setTranscriptionHistory: request('set-transcription-history'),
  changeTranscriptionHistory: request('change-transcription-history'),
  readLostTranscriptionHistory: request('read-lost-transcription-history'),
  addTranscriptionToHistory: message('add-transcription-to-history'),
  deleteTranscriptionFromHistory: message('delete-transcription-from-history'),
  clearTranscriptionHistory: request('clear-transcription-history'),
  deleteRecordingsOfEntries: request('delete-recordings-of-entries'),

  // Local data and backup
  readPersistentData: (accountId: string) => ask('storage-read', { accountId }),
  // The channel takes one record, while the page passes separate arguments. Here the data comes
  // before the account, whereas reading and deleting take the account first. Without a `lastCount`
  // the field arrives as undefined.
  writePersistentData: (data: AppDataSnapshot, accountId: string, lastCount?: number) =>
    ask('storage-write', { data, accountId, lastCount }),
  // An omitted list arrives as undefined and not as an empty list, so the main process can tell
  // "no list given" from "a list with nothing in it". Do not give this parameter a default of
  // `[]`.
  deletePersistentData: (accountId: string, keptRecordings?: number[]) =>
    ask('storage-delete', { accountId, keptRecordings }),
  // The account is named in every call of this group, because the bridge itself remembers no
  // current account.
  clearSettingsStore: (accountId: string) => ask('storage-clear-settings-store', { accountId }),
  // The page hands over the data itself, as a snapshot. It is copied when the call is made, so
  // later changes in the page do not reach the export.
  exportSettingsData: (data: AppDataSnapshot, accountId: string) => ask('storage-export-to-file', { data, accountId }),
  // `options` has no default, so the caller has to decide what goes into the archive. There is no
  // time limit either: the promise stays pending until the main process answers.
  exportUserDataArchive: (data: AppDataSnapshot, accountId: string, options: BackupOptions) =>
    ask('storage-export-archive', { data, accountId, options }),
  // The page passes neither a path nor any content, only the account. Whatever is read is found on
  // the main process's side.
  importSettingsData: (accountId: string) => ask('storage-import-from-file', { accountId }),

  // Settings
  sendSettingsUpdate: message('settings-update'),
  onSettingsUpdate: eventSubscription('settings-update'),
  // Pass the same function that was given to `onSettingsUpdate`. If it was subscribed several
  // times, all of those subscriptions end. The function that `onSettingsUpdate` returned ends just
  // its own.
  removeSettingsUpdateListener: (callback: Callback) => unsubscribe('settings-update', callback),
  getUiLanguage: request('get-ui-language'),
  setUiLanguage: request('set-ui-language'),
  getHotkey: request('get-hotkey'),
  saveHotkey: request('save-hotkey'),
  getRecordHotkey: request('get-record-hotkey'),
  broadcastHotkeyChange: message('broadcast-hotkey-change'),
  onHotkeyChanged: subscription('hotkey-changed'),
  getHotkeyRefusal: request('get-hotkey-refusal'),
  reregisterShortcuts: message('reregister-shortcuts'),
  setShortcutsSuspended: message('set-shortcuts-suspended'),
  sendPromptsChanged: message('prompts-changed'),
  onPromptsChanged: eventSubscription('prompts-changed'),

  // Main window
  minimizeMainWindow: message('minimize-main-window'),
  maximizeRestoreMainWindow: message('maximize-restore-main-window'),
  closeMainWindow: message('close-main-window'),
  openAudioSettingsPanel: message('open-audio-settings-panel'),
  openSettingsPanel: message('open-settings-panel'),
  onNavigateTo: eventSubscription('navigate-to'),
  // The channel name counts as well as the callback: a function subscribed to both "navigate-to"
  // and "settings-update" stays subscribed to the latter.
  removeNavigateToListener: (callback: Callback) => unsubscribe('navigate-to', callback),
  onSignOutRequest: signal('sign-out-request'),
  onMainWindowHidden: subscription('main-window-hidden'),
  onOpenFeedback: subscription('open-feedback'),

  // Floating microphone window
  setMicrophoneWindowPosition: (x: number, y: number) => {
    // The declared types do not bind a page at run time, so the values are converted first. For
    // example, "120" becomes 120, while undefined becomes NaN and fails the check below.
    const [left, top] = [Number(x), Number(y)]
    // Both coordinates must be finite, or nothing is sent and the window stays where it is. The
    // warning shows the values as the caller passed them, so a missing one appears as undefined
    // and not as NaN.
    if (Number.isFinite(left) && Number.isFinite(top)) tell('set-microphone-window-position', left, top)
    else console.warn('The microphone window cannot move to', { x, y })
  },
  setMicrophoneWindowSize: message('set-microphone-window-size'),
  setMicrophoneWindowOpacity: message('set-microphone-window-opacity'),
  setMicrophoneIgnoreMouseEvents: message('set-microphone-ignore-mouse-events'),
  // Turns whatever the page passes into a real boolean, so a missing argument switches the
  // tracking off.
  setMicrophonePointerTracking: (enabled: boolean) => tell('set-microphone-pointer-tracking', Boolean(enabled)),
  onMicrophonePointerUpdate: subscription('microphone-pointer-update'),
  getMicrophoneWindowPosition: request('get-microphone-window-position'),
  getMicrophoneWindowBounds: request('get-microphone-window-bounds'),
  getMicrophoneHiddenState: request('get-microphone-hidden-state'),
  syncWindowPosition: message('sync-window-position'),
  onUpdateWindowPosition: subscription('update-window-position'),
  resetMicrophonePosition: message('reset-microphone-position'),
  onResetPosition: signal('reset-position'),
  openMicrophoneLanguageMenu: message('open-microphone-language-menu'),
  onOpenLanguageMenu: signal('open-language-menu'),

  // Prompt menu and submenu
  showPromptDropdown: message('show-prompt-dropdown'),
  hidePromptDropdown: message('hide-prompt-dropdown'),
  setPromptDropdownWindowPosition: loggedMessage('set-prompt-dropdown-window-position'),
  setPromptDropdownWindowVisibility: loggedMessage('set-prompt-dropdown-window-visibility'),
  setPromptDropdownWindowSize: loggedMessage('set-prompt-dropdown-window-size'),
  sendPromptDropdownHeight: loggedMessage('prompt-dropdown-height'),
  getPromptDropdownWindowBounds: request('get-prompt-dropdown-window-bounds'),
  setPromptDropdownWindowBounds: message('set-prompt-dropdown-window-bounds'),
  setPromptDropdownWindowShape: message('set-prompt-dropdown-window-shape'),
  onPromptDropdownVisibility: subscription('prompt-dropdown-visibility'),
  onPromptDropdownPosition: subscription('prompt-dropdown-position'),
  onPromptDropdownSizeUpdate: subscription('prompt-dropdown-size-update'),
  onPromptDropdownHeightUpdate: eventSubscription('prompt-dropdown-height-update'),
  showPromptSubmenu: message('show-prompt-submenu'),
  hidePromptSubmenu: message('hide-prompt-submenu'),
  getPromptSubmenuState: request('get-prompt-submenu-state'),
  onPromptSubmenuState: subscription('prompt-submenu-state'),

  // Tooltip window
  setTooltipWindowPosition: message('set-tooltip-window-position'),
  setTooltipWindowSize: message('set-tooltip-window-size'),
  setTooltipWindowVisibility: message('set-tooltip-window-visibility'),
  sendTooltipContent: message('tooltip-content'),
  onTooltipContent: eventSubscription('tooltip-content'),

  // The computer
  getPlatform: request('get-platform'),
  getProcessor: request('get-processor'),
  getMouseCursorPosition: request('get-mouse-cursor-position'),
  getPrimaryDisplay: request('get-primary-display'),
  getMicrophoneDisplay: request('get-microphone-display'),
  getDisplayBounds: request('get-display-bounds'),
  onSystemPowerEvent: eventSubscription('system-power-event'),
  openSystemAudioSettings: request('open-system-audio-settings'),
  openSystemMicrophoneSettings: request('open-system-microphone-settings'),
  openSystemAccessibilitySettings: request('open-system-accessibility-settings'),
  requestMicrophoneAccess: request('request-microphone-access'),
  getAccessibilityStatus: request('get-accessibility-status'),

  // The application
  getAppVersion: request('get-app-version'),
  getAutoLaunchEnabled: request('get-auto-launch-enabled'),
  setAutoLaunchEnabled: request('set-auto-launch-enabled'),
  getAutoLaunchSupport: request('get-auto-launch-support'),
  openAutoLaunchSettings: request('open-auto-launch-settings'),
  quitApp: message('quit-app'),

  appUpdater: {
    getState: request('app-updater:get-state'),
    setFeedUrl: request('app-updater:set-feed-url'),
    checkAndDownload: request('app-updater:check-and-download'),
    quitAndInstall: request('app-updater:quit-and-install'),
    // Stricter than `Boolean(...)`: nothing but `true` itself shows the badge. The string "false",
    // for instance, would count as true under `Boolean`, but gives false here.
    setTrayBadge: (available: boolean) => tell('app-updater:set-tray-badge', available === true),
    setDictationBusy: message('app-updater:set-dictation-busy'),
    onRevealRequest: signal('app-update-reveal'),
    onStateChange: subscription('app-updater-state'),
  },

  systemNotifications: {
    show: request('system-notification:show'),
    onClick: subscription('system-notification-click'),
  },

  shell: {
    openExternal: request('shell-open-external'),
  },

  audio: {
    // Accepts a whole buffer or a view of one. The call copies the bytes to the main process and
    // does not transfer them, so the page can go on using its buffer. For a long recording both
    // copies take up memory for a while.
    saveAudio: (audio: ArrayBuffer | ArrayBufferView, timestamp: number) => ask('audio-save', audio, timestamp),
    loadAudio: request('audio-load'),
    listAudio: request('audio-list'),
    listOthers: request('audio-list-others'),
    deleteUnnamed: request('audio-delete-unnamed'),
    deleteAudio: request('audio-delete'),
    cleanupOldAudio: request('audio-cleanup-old'),
    clearAll: request('audio-delete-all'),
    addUnfinished: message('unfinished-recording:add'),
    readUnfinished: request('unfinished-recording:read'),
    removeUnfinished: message('unfinished-recording:remove'),
  },

  assemblyAi: {
    // The main process reports a refusal as an ordinary answer with `success` unset or false. This
    // member turns it into a rejected promise, so callers handle failures in one place.
    async createStreamingToken(options: Fields = {}) {
      // If the call itself fails, its error passes through unchanged, without the `status` that is
      // added below.
      const answer = await ask('assemblyai:create-streaming-token', options)
      // The caller gets the complete answer, including `success`, and not just the token.
      if (answer.success) return answer
      // The fixed code stands in when the answer has no error text or an empty one, so the error
      // always has a message to compare. The status goes along for callers that treat failures
      // differently.
      throw errorWith(answer.error || 'ASSEMBLYAI_TOKEN_FAILED', { status: answer.status })
    },
  },

  soniox: {
    addKeyToNextHandshake: request('soniox:add-key-to-next-handshake'),
  },

  syncKey: {
    get: request('sync-key:get'),
    set: request('sync-key:set'),
    clear: request('sync-key:clear'),
  },

  fileExport: {
    // The name and the bytes travel in one record, and the promise settles with the main process's
    // answer.
    save: (name: string, data: ArrayBuffer) => ask('file-export:save', { name, data }),
    showInFolder: request('file-export:show-in-folder'),
  },

  fileSource: {
    /** The path of a dropped or chosen file; empty if it has none. */
    getPath(file: File): string {
      // `getPathForFile` throws when it is given something that is not a `File`, which a page
      // could do despite the declared type.
      try {
        // Answered here in the preload script, without a message to the main process, so the
        // result is available at once. A `File` that was made by script has no path on disk and
        // gives an empty string.
        return webUtils.getPathForFile(file) || ''
      } catch {
        // The same value as for a file without a path, so callers have a single case to check.
        return ''
      }
    },
    stat: request('file-source:stat'),
    read: request('file-source:read'),
  },

  localMode: {
    /** Whether Local mode was on when the page began to load. */
    startupActive: isLocalModeActive,
    // Does not change `startupActive` above, which is a plain value fixed when this object was
    // built. A page that needs the current state has to keep track of it after this call.
    setActive: (active: boolean) => ask('local-mode:set-active', Boolean(active)),
    getNetworkStats: request('local-mode:get-network-stats'),
  },

  localAsr: {
    getStatus: request('local-asr:get-status'),
    downloadModel: request('local-asr:download-model'),
    cancelDownload: request('local-asr:cancel-download'),
    deleteModel: request('local-asr:delete-model'),
    onDownloadProgress: subscription('local-asr:download-progress'),
    benchmark: request('local-asr:benchmark'),
    preload: request('local-asr:preload'),
    unload: request('local-asr:unload'),
    devLongChunk: request('local-asr:dev-long-chunk'),
    startSession: request('local-asr:start-session'),
    pushAudio: message('local-asr:audio'),
    onPartial: subscription('local-asr:partial'),
    onSessionError: subscription('local-asr:session-error'),
    endSession: request('local-asr:end-session'),
    cancelSession: message('local-asr:cancel-session'),
    transcribeRecording: request('local-asr:transcribe-recording'),
  },

  localLlm: {
    getStatus: request('local-llm:get-status'),
    onStatusChanged: signal('local-llm:status-changed'),
    downloadModel: request('local-llm:download-model'),
    cancelDownload: request('local-llm:cancel-download'),
    deleteModel: request('local-llm:delete-model'),
    onDownloadProgress: subscription('local-llm:download-progress'),
    selectModel: request('local-llm:select-model'),
    benchmark: request('local-llm:benchmark'),
    preload: request('local-llm:preload'),
    applyPrompt: request('local-llm:apply-prompt'),
    cancelPrompt: request('local-llm:cancel-prompt'),
  },

  localActions: {
    getState: request('local-actions:get-state'),
    onState: subscription('local-actions:state'),
    run: request('local-actions:run'),
    cancel: message('local-actions:cancel'),
    insert: request('local-actions:insert'),
    setContext: message('local-actions:set-context'),
    toggleVoice: message('local-actions:toggle-voice'),
    submitVoice: request('local-actions:voice-result'),
    setHistoryNamespace: message('local-actions:history-namespace'),
    onSaveTurn: subscription('local-actions:save-turn'),
    reopen: request('local-actions:reopen'),
    onShowConversation: signal('local-actions:show-conversation'),
  },

  contextSession: {
    getPayload: request('context-session:get-payload'),
    getState: request('context-session:get-state'),
    onState: subscription('context-session:state'),
    recordAnswer: request('context-session:record-answer'),
    reportStatus: message('context-session:report-status'),
    bindHistoryEntry: request('context-session:bind-history-entry'),
    reopen: request('context-session:reopen'),
    requestRegenerate: message('context-session:request-regenerate'),
    onRegenerateEntry: subscription('context-session:regenerate-entry'),
    onSubmitTextFollowUp: subscription('context-session:submit-text-followup'),
    onAnalytics: subscription('context-session:analytics'),
    openRecents: message('context-session:open-recents'),
    sendRecents: message('context-session:recents'),
    onRecentsRequest: subscription('context-session:recents-request'),
  },

  askWindow: {
    ready: message('ask-window:ready'),
    dismiss: message('ask-window:dismiss'),
    getMode: request('ask-window:get-mode'),
    onMode: subscription('ask:mode'),
    submitText: message('ask-window:submit-text'),
    toggleFollowUp: message('ask-window:toggle-followup'),
    newConversation: message('ask-window:new-conversation'),
    copy: message('ask-window:copy'),
    insert: request('ask-window:insert'),
    onInsertionState: subscription('ask:insertion-state'),
    onAnswer: subscription('ask:answer'),
    onStatus: subscription('ask:status'),
    onRecording: subscription('ask:recording'),
    onConversation: subscription('ask:conversation'),
    onReset: signal('ask:reset'),
    requestRecents: message('ask-window:request-recents'),
    openRecent: message('ask-window:open-recent'),
    onShowRecents: signal('ask:show-recents'),
    onRecents: subscription('ask:recents'),
    getLayout: request('ask-window:get-layout'),
    onLayout: subscription('ask:layout'),
    setHeight: message('ask-window:set-height'),
    rendered: message('ask-window:rendered'),
    // Converted like the other switches: undefined is sent as false, so calling it without an
    // argument restores the window's normal state.
    setMinimized: (minimized: boolean) => tell('ask-window:set-minimized', Boolean(minimized)),
    resizeStart: message('ask-window:resize-start'),
    resize: message('ask-window:resize'),
    resizeEnd: message('ask-window:resize-end'),
  },
})

/**
 * A `message` that also writes the channel name and the arguments to the console. It suits calls
 * that are rare enough to log; the name passed in decides both the channel and the argument types.
 */
function loggedMessage<Name extends keyof Messages>(name: Name) {
  // Made once for each member, when the bridge is built. Nothing is sent until the returned
  // function is called.
  const send = message(name)
  // Takes its parameters from the sender, so a logged member is checked against the channel table
  // just like an unlogged one.
  return (...args: Parameters<typeof send>) => {
    // Logged before sending, so the line is there even if sending throws, as it does for an
    // argument that cannot be cloned, such as a function.
    console.log(name, ...args)
    send(...args)
  }
}
