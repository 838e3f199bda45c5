/*
 * Connects pages to the recording state, the dictation block, the service mode switch and the
 * pending analytics events. The handlers hold no state of their own: each passes its arguments on,
 * and a switch is begun or ended only for a top frame.
 */
import type { IpcMainEvent, IpcMainInvokeEvent } from 'electron'
import {
  beginServiceModeSwitch,
  endServiceModeSwitch,
  getIsRecording,
  setDictationBlocked,
  setIsRecording,
  toggleIsRecording,
} from '../appState'
import { drainPendingMainAnalyticsEvents, setMainAnalyticsReady } from '../diagnostics/mainAnalytics'
import { answer, listen } from '../messaging/channels'

export function setupAppStateHandlers(): void {
  answer('get-is-recording', getIsRecording)
  answer('toggle-is-recording', (_event, options) => toggleIsRecording(options))
  listen('set-is-recording', (_event, value, options) => setIsRecording(value, options))
  listen('set-dictation-blocked', (_event, blocked) => setDictationBlocked(blocked))

  // A refused frame gets false as its answer, because && stops before the switch begins.
  answer('begin-service-mode-switch', (event) => isTopFrame(event) && beginServiceModeSwitch(event.sender))
  listen('end-service-mode-switch', (event) => {
    if (isTopFrame(event)) endServiceModeSwitch(event.sender)
  })

  listen('set-main-analytics-ready', (_event, ready) => setMainAnalyticsReady(ready))
  answer('drain-main-analytics-events', drainPendingMainAnalyticsEvents)
}

/**
 * The top frame has null as its parent. Without a senderFrame the result is undefined, which is
 * not null, so that event is refused too.
 */
const isTopFrame = ({ senderFrame }: IpcMainEvent | IpcMainInvokeEvent) => senderFrame?.parent === null
