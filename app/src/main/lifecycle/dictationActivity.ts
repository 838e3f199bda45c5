/** Whether quitting now would cost the user a dictation. */
import type { WebContents } from 'electron'
import { getIsRecording, setIsRecording } from '../appState'
import { isInsertionQueueIdle } from '../insertion/insertionQueue'
import { sendToWindows } from '../messaging/channels'

/** Only the main window's page knows whether a stopped recording is still being turned into text. */
let busyPage: WebContents | undefined

/** From the start of a recording until its text is pasted or its audio is saved. */
export const isSpeechInProgress = () => busyPage !== undefined || getIsRecording()

export const isDictationUnderWay = () => isSpeechInProgress() || !isInsertionQueueIdle()

export function notePageActivity(page: WebContents, isBusy: boolean): void {
  forgetPage()
  if (!isBusy) return
  busyPage = page
  // A page that crashes or reloads has dropped its work without reporting it.
  page.on('render-process-gone', reportInterruption).on('did-finish-load', forgetPage)
}

/** Nothing is in progress after this, whatever the page is still doing. */
export function abandonSpeech(): void {
  forgetPage()
  if (getIsRecording()) setIsRecording(false)
}

function reportInterruption(): void {
  forgetPage()
  sendToWindows(['microphone'], 'transcription-status', 'interrupted')
}

function forgetPage(): void {
  busyPage?.off('render-process-gone', reportInterruption).off('did-finish-load', forgetPage)
  busyPage = undefined
}
