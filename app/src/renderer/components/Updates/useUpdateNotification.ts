/*
 * Turns update notices into a system notification and handles the click on it. `notify` runs for
 * each new notice object and drops out unless the version is news and the window lacks the user's
 * attention. The click then starts the Mac updater or opens the notice's first link.
 */
import { useEffect, useEffectEvent } from 'react'
import {
  getNotifiedUpdateVersion,
  getUpdateNotificationsEnabled,
  saveNotifiedUpdateVersion,
} from '../../../services/settings/notificationSettings'
import { openExternalLink, type UpdateNotice, versionNoticeBody, versionNoticeTitle } from './versionNotice'

const NOTIFICATION_ID = 'app-update'

interface UpdateNotificationOptions {
  enabled: boolean
  updateNotice: UpdateNotice
  useMacUpdater: boolean
  startUpdate: () => void
}

/** One system notification for each new version, for those who seldom open the main window. */
export function useUpdateNotification({
  enabled,
  updateNotice,
  useMacUpdater,
  startUpdate,
}: UpdateNotificationOptions) {
  useEffect(() => {
    if (enabled) notify(updateNotice).catch((error) => console.warn('Failed to show update notification', error))
  }, [enabled, updateNotice])

  // An effect event, because the subscription below is made once, yet the click must see the
  // notice and updater of the latest render.
  const handleClick = useEffectEvent((id: string) => {
    if (id !== NOTIFICATION_ID) return
    const [link] = updateNotice.links
    if (useMacUpdater) startUpdate()
    else if (link) void openExternalLink(link.url)
  })
  useEffect(() => window.desktopAPI.systemNotifications.onClick(({ id }) => handleClick(id)), [])
}

async function notify({ status, reason, latestVersion }: UpdateNotice): Promise<void> {
  if ((status !== 'outdated' && status !== 'blocked') || !latestVersion) return
  if (!getUpdateNotificationsEnabled() || getNotifiedUpdateVersion() === latestVersion) return
  if (document.visibilityState === 'visible' && document.hasFocus()) return
  const { shown } = await window.desktopAPI.systemNotifications.show({
    id: NOTIFICATION_ID,
    title: versionNoticeTitle(status),
    body: versionNoticeBody(status, reason),
  })
  // A version is remembered only after it was shown, so one held back by a focused window gets
  // another chance with the next notice.
  if (shown) saveNotifiedUpdateVersion(latestVersion)
}
