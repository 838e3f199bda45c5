import { useEffect, useState } from 'react'
import type { UpdateNotice, VersionNotice } from './versionNotice'
import { watchVersionPolicy } from './watchVersionPolicy'

const UNKNOWN: UpdateNotice = { status: 'unknown', reason: '', links: [], latestVersion: '' }
const OK: VersionNotice = { status: 'ok', reason: '', links: [] }

/** Compares the installed version with the remote policy. One that cannot be fetched changes nothing, so it blocks nobody. */
export function useVersionPolicy(platform: string) {
  const [updateNotice, setUpdateNotice] = useState(UNKNOWN)
  const [dismissed, setDismissed] = useState<UpdateNotice>()
  /** Outlasts the block, so that the dialog keeps its text while it fades out. */
  const [blockMessage, setBlockMessage] = useState('')

  useEffect(() => {
    if (!platform) return
    return watchVersionPolicy(platform, (notice) => {
      setUpdateNotice(notice)
      if (notice.status === 'blocked') setBlockMessage(notice.reason)
    })
  }, [platform])

  const isQuiet = updateNotice.status === 'ok' || (updateNotice.status === 'warning' && updateNotice === dismissed)
  return {
    versionNotice: isQuiet ? OK : updateNotice,
    updateNotice,
    blockMessage,
    handleDismissVersionNotice: () => setDismissed(updateNotice),
    handleQuitForBlock: () => window.desktopAPI.quitApp(),
  }
}
