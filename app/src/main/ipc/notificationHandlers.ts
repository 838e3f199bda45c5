/*
 * Shows a system notification on request and tells the main window when the user clicks it. A
 * request is cleaned, then checked, and only then turned into a notification, whose id travels
 * back with the click. Until it is clicked, closed or fails, the notification stays in the shared
 * set.
 */
import path from 'node:path'
import { app, Notification, nativeImage } from 'electron'
import type { SystemNotificationAnswer, SystemNotificationRequest } from '../../shared/system'
import { answer, sendToWindow } from '../messaging/channels'
import { bringToFront } from '../utils/windows'
import { getMainWindow } from '../windowManager'

const LONGEST_TEXT = 240
const WINDOWS_ICON = 'assets/appx/Square44x44Logo.targetsize-256_altform-unplated.png'

/** Keeps shown notifications referenced: a garbage-collected one would not receive a late click. */
const shown = new Set<Notification>()

export function setupNotificationHandlers(): void {
  // A request of null or undefined becomes an empty one, which is answered with invalid-payload
  // instead of throwing.
  answer('system-notification:show', (_event, request) => showNotification(request ?? {}))
}

function showNotification(request: Partial<SystemNotificationRequest>): SystemNotificationAnswer {
  const id = cleanText(request.id)
  const title = cleanText(request.title)
  if (!id || !title) return { shown: false, reason: 'invalid-payload' }
  if (!Notification.isSupported()) {
    console.warn('System notifications are not supported on this system.')
    return { shown: false, reason: 'unsupported' }
  }

  // Outside Windows the icon stays undefined, and no image is loaded.
  const icon =
    process.platform === 'win32' ? nativeImage.createFromPath(path.join(app.getAppPath(), WINDOWS_ICON)) : undefined
  const notification = new Notification({ title, body: cleanText(request.body), silent: false, icon })
  // Added before show(), so that the reference exists by the time an event can arrive.
  shown.add(notification)
  notification.on('click', () => {
    shown.delete(notification)
    bringToFront(getMainWindow())
    sendToWindow(getMainWindow(), 'system-notification-click', { id })
  })
  notification.on('close', () => shown.delete(notification))
  notification.on('failed', (_event, error) => {
    shown.delete(notification)
    console.warn('System notification failed.', id, error)
  })
  notification.show()
  console.log('System notification shown.', id)
  return { shown: true }
}

/**
 * Anything but a string becomes empty, which makes a numeric id count as missing. Blanks are
 * trimmed before the cut, so they do not use up the 240 characters.
 */
const cleanText = (text: unknown): string => (typeof text === 'string' ? text.trim().slice(0, LONGEST_TEXT) : '')
