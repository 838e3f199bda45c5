/** Analytics events of the main process. The main window sends them; they are queued here until its client is ready. */
import type { WebContents } from 'electron'
import type { MainAnalyticsEvent } from '../../shared/recordingState'
import { sendToPage } from '../messaging/channels'

const MAX_PENDING_ANALYTICS_EVENTS = 100

let page: WebContents | undefined
let isReady = false
let pending: MainAnalyticsEvent[] = []

/** A new page has to report its analytics client ready first. */
export function setAnalyticsPage(newPage: WebContents | undefined): void {
  page = newPage
  isReady = false
}

export function setMainAnalyticsReady(ready: boolean): void {
  isReady = Boolean(ready)
}

/** `props` carry ids, sources, modes, reasons and hotkeys only, never anything that the user said or selected. */
export function emitMainAnalyticsEvent(event: string, props: Record<string, unknown> = {}): void {
  const record = { event, props: { source: 'desktop-main', ...props } }
  if (isReady && page && !page.isDestroyed()) sendToPage(page, 'main-analytics-event', record)
  else pending = [...pending, record].slice(-MAX_PENDING_ANALYTICS_EVENTS)
}

export function drainPendingMainAnalyticsEvents(): MainAnalyticsEvent[] {
  const events = pending
  pending = []
  return events
}
