import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppUpdater } from './useAppUpdater'
import { useUpdateNotification } from './useUpdateNotification'
import { useVersionPolicy } from './useVersionPolicy'
import type { VersionBlockedDialogProps } from './VersionBlockedDialog'
import type { VersionStatusBannerProps } from './VersionStatusBanner'

const ATTENTION_MS = 6000

/** Runs the version check, the update notification and the tray's dot. Returns the props of the banner and the dialog. */
export function useUpdates({ isInUse, mayNotify }: { isInUse: boolean; mayNotify: boolean }) {
  const { t } = useTranslation('updates')
  const platform = usePlatform()
  const { versionNotice, updateNotice, blockMessage, handleDismissVersionNotice, handleQuitForBlock } =
    useVersionPolicy(platform)
  const { updaterState, startUpdate, primaryAction } = useAppUpdater(platform)
  const attention = useUpdateAttention()
  useUpdateNotification({ enabled: mayNotify, updateNotice, useMacUpdater: Boolean(primaryAction), startUpdate })

  const { status, reason } = versionNotice
  // Without the layout there is no banner that the tray's item could lead to.
  const hasTrayDot = status === 'blocked' || (status === 'outdated' && isInUse)
  useEffect(() => {
    window.desktopAPI.appUpdater.setTrayBadge(hasTrayDot)
  }, [hasTrayDot])

  const links =
    platform === 'darwin' && (status === 'outdated' || status === 'blocked')
      ? versionNotice.links.map((link) => ({ ...link, text: t('downloadManually') }))
      : versionNotice.links
  const banner: VersionStatusBannerProps = {
    status,
    message: reason,
    links,
    platform,
    primaryAction: status === 'outdated' ? primaryAction : undefined,
    updaterPhase: updaterState.phase,
    onDismiss: handleDismissVersionNotice,
    ...attention,
  }
  const dialog: VersionBlockedDialogProps = {
    open: status === 'blocked',
    message: blockMessage,
    links,
    primaryAction,
    onQuit: handleQuitForBlock,
  }
  return { banner, dialog, needsTheWindow: status === 'blocked' || updaterState.phase === 'installing' }
}

/** Empty until the main process has answered. */
function usePlatform(): string {
  const [platform, setPlatform] = useState('')
  useEffect(() => {
    window.desktopAPI.getPlatform().then(setPlatform, () => setPlatform('unknown'))
  }, [])
  return platform
}

/** For a few seconds after each choice of the tray's update item, `attention` is a new number; otherwise it is 0. */
function useUpdateAttention() {
  const [raised, setRaised] = useState(0)
  const [ended, setEnded] = useState(0)
  useEffect(() => window.desktopAPI.appUpdater.onRevealRequest(() => setRaised((count) => count + 1)), [])
  useEffect(() => {
    const timer = setTimeout(() => setEnded(raised), ATTENTION_MS)
    return () => clearTimeout(timer)
  }, [raised])
  return { attention: raised === ended ? 0 : raised, onAttentionEnd: () => setEnded(raised) }
}
