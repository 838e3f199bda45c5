/** The channels of Ask: between the main window and the context session, and those of the Ask window. */

import { addRecordingStateListener } from '../appState'
import { sanitizeRecents } from '../contextSession/sanitize'
import * as manager from '../contextSessionManager'
import { isLocalNetworkLockEnabled } from '../localMode/localNetworkLock'
import { answer, listen, sendToWindows } from '../messaging/channels'
import * as askWindow from '../windowManager/askWindowHandler'

/**
 * Besides the channels, the manager is subscribed to the recording state, so it follows recordings
 * without a page having to report them.
 */
export function setupContextSessionHandlers(): void {
  addRecordingStateListener(manager.followRecording)
  setupSessionChannels()
  setupAskWindowChannels()
  setupGeometryChannels()
  console.log(`contextSessionManager: ready (ttlMs=${manager.resolveTtlMs()})`)
}

/** Any window may ask, but the main window owns the history and the requests. */
function regenerateInMainWindow(_event: unknown, timestamp: number): void {
  // Number.isFinite does not convert its argument, so NaN, infinities and strings such as "5" are
  // dropped here and never reach the main window.
  if (Number.isFinite(timestamp)) sendToWindows(['main'], 'context-session:regenerate-entry', timestamp)
}

/**
 * Requests that return something to the page use answer, while reports and commands use listen and
 * return nothing.
 */
function setupSessionChannels(): void {
  answer('context-session:get-payload', (_event, runId) => manager.getPayload(runId))
  answer('context-session:get-state', manager.getSessionState)
  answer('context-session:record-answer', (_event, record) => manager.recordAnswer(record))
  answer('context-session:reopen', (_event, conversation) => manager.reopenConversation(conversation))
  answer('context-session:bind-history-entry', (_event, timestamp) => manager.bindHistoryEntry(timestamp))
  listen('context-session:request-regenerate', regenerateInMainWindow)
  listen('context-session:report-status', (_event, report) => manager.reportStatus(report))
  listen('context-session:open-recents', manager.openAskRecents)
  // Second half of a round trip: ask-window:request-recents makes the main window send its rows
  // here, and they go on to the Ask window as ask:recents. The rows come from a page, so they are
  // sanitized before they are passed on.
  listen('context-session:recents', (_event, rows) => askWindow.sendToAskWindow('ask:recents', sanitizeRecents(rows)))
  listen('local-actions:history-namespace', (_event, namespace) => manager.followHistoryNamespace(namespace))
}

function setupAskWindowChannels(): void {
  // The lock is read on each request, so a page that asks again after a change gets the current
  // mode.
  answer('ask-window:get-mode', () => (isLocalNetworkLockEnabled() ? 'local-actions' : 'cloud'))
  answer('ask-window:insert', (_event, sessionId, answerId) => manager.insertIntoTarget(sessionId, answerId))
  listen('ask-window:dismiss', manager.dismissAskWindow)
  listen('ask-window:submit-text', (_event, text) => manager.submitTextFollowUp(text))
  listen('ask-window:toggle-followup', manager.toggleFollowUp)
  // First half of the round trip for recents. The lock's state goes along, so that the main window
  // knows which mode the list is for. The rows come back on context-session:recents.
  listen('ask-window:request-recents', () =>
    sendToWindows(['main'], 'context-session:recents-request', isLocalNetworkLockEnabled()),
  )
  // A recent conversation is opened by its timestamp, through the same path as a regeneration: the
  // main window gets the message and does the work.
  listen('ask-window:open-recent', regenerateInMainWindow)
  listen('ask-window:new-conversation', manager.startNewConversation)
  listen('ask-window:copy', (_event, text) => void manager.copyAnswer(text))
}

function setupGeometryChannels(): void {
  answer('ask-window:get-layout', askWindow.getAskWindowLayout)
  listen('ask-window:ready', askWindow.markAskWindowReady)
  listen('ask-window:set-height', (_event, height) => askWindow.setAskWindowHeight(height))
  listen('ask-window:rendered', (_event, height) => askWindow.markAskWindowRendered(height))
  // Only the boolean true minimizes; a missing or other value counts as false.
  listen('ask-window:set-minimized', (_event, minimized) => askWindow.setAskWindowMinimized(minimized === true))
  // A resize spans three messages: start, any number of steps with an edge and two distances, then
  // end. They are one-way, so the page does not wait for a step.
  listen('ask-window:resize-start', askWindow.beginAskWindowResize)
  listen('ask-window:resize', (_event, edge, dx, dy) => askWindow.resizeAskWindow(edge, dx, dy))
  listen('ask-window:resize-end', askWindow.endAskWindowResize)
}
