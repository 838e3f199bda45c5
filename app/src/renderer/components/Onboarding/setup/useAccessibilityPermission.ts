import { useEffect, useState } from 'react'
import { isMac } from '../../../../shared/operatingSystem'
import { recordEvent } from '../useOnboardingAnalytics'

export type AccessibilityPermission = ReturnType<typeof useAccessibilityPermission>

/** The macOS permission to listen to keys and type into other applications. The user's word is taken for it. */
export function useAccessibilityPermission() {
  const [progress, setProgress] = useState<'unopened' | 'opened' | 'confirmed'>('unopened')

  // Reading the status is what starts the key listener, and the user may grant the permission only after confirming it.
  useEffect(() => {
    if (!isMac) return
    window.addEventListener('focus', readStatus)
    return () => window.removeEventListener('focus', readStatus)
  }, [])

  return {
    wasOpened: progress !== 'unopened',
    isConfirmed: progress === 'confirmed',
    async openSettings() {
      setProgress('opened')
      await reportAccessibilityStatus('before_settings_open')
      recordEvent('accessibility_settings_opened', { platform: 'mac' })
      return window.desktopAPI.openSystemAccessibilitySettings()
    },
    async confirm() {
      await reportAccessibilityStatus('confirmation_clicked')
      setProgress('confirmed')
      recordEvent('accessibility_confirmed', { platform: 'mac' })
    },
    reset: () => setProgress('unopened'),
  }
}

const readStatus = () =>
  window.desktopAPI.getAccessibilityStatus().catch((error) => {
    console.warn('Failed to read the Accessibility status', error)
    return undefined
  })

async function reportAccessibilityStatus(checkpoint: string): Promise<void> {
  const status = await readStatus()
  recordEvent('accessibility_status_checked', {
    checkpoint,
    supported: status?.supported ?? false,
    trusted: status?.trusted ?? null,
    platform: status?.platform ?? 'mac',
    error_code: status ? (status.error ?? null) : 'status-unavailable',
  })
}
