/*
 * Leads the user through granting the accessibility permission and records the steps. The progress
 * runs from unopened through opened to confirmed, and `useAccessibilityContent` turns it into
 * either the button for opening the settings or the one for confirming. The status read from the
 * system goes only into the analytics and does not decide what is shown.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { saveAskedForAccessibility } from '../../../../services/settings/accessibilitySettings'
import type { StepContent } from '../StepLayout'
import { recordEvent } from '../useOnboardingAnalytics'
import { useSettingsOpener } from './useSettingsOpener'

export type AccessibilityPermission = ReturnType<typeof useAccessibilityPermission>

/** The macOS permission to listen to keys and type into other applications. The user's word is taken for it. */
export function useAccessibilityPermission() {
  const [progress, setProgress] = useState<'unopened' | 'opened' | 'confirmed'>('unopened')

  return {
    wasOpened: progress !== 'unopened',
    isConfirmed: progress === 'confirmed',
    async openSettings() {
      // Set before the first await, so the confirm button appears without waiting for the status.
      setProgress('opened')
      await reportAccessibilityStatus('before_settings_open')
      recordEvent('accessibility_settings_opened', { platform: 'mac' })
      return window.desktopAPI.openSystemAccessibilitySettings()
    },
    async confirm() {
      // The status is reported but not evaluated: confirming succeeds even if it says that the
      // permission is missing. The caller moves on only once this has finished.
      await reportAccessibilityStatus('confirmation_clicked')
      setProgress('confirmed')
      saveAskedForAccessibility(true)
      recordEvent('accessibility_confirmed', { platform: 'mac' })
    },
    reset: () => setProgress('unopened'),
  }
}

/** What the step says and does, until the user has confirmed the permission. */
export function useAccessibilityContent(
  { wasOpened, openSettings, confirm }: AccessibilityPermission,
  onConfirmed: () => void,
): StepContent {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.setup' })
  const opens = useSettingsOpener()
  const title = t('title')
  return wasOpened
    ? {
        title,
        description: t('accessibility.descriptionAfterOpen'),
        button: { label: t('accessibility.confirmButton'), run: () => void confirm().then(onConfirmed) },
      }
    : {
        title,
        description: t('accessibility.descriptionBeforeOpen'),
        button: { label: t('accessibility.openButton'), run: opens(openSettings) },
      }
}

/**
 * A failed read becomes undefined and does not reject, so it cannot keep the settings from opening
 * or the user from confirming.
 */
export const readAccessibilityStatus = () =>
  window.desktopAPI.getAccessibilityStatus().catch((error) => {
    console.warn('Failed to read the Accessibility status', error)
    return undefined
  })

async function reportAccessibilityStatus(checkpoint: string): Promise<void> {
  // Without a status, `trusted` is null, which keeps unknown apart from refused, and `error_code`
  // is `status-unavailable`. A status without an error gives null there.
  const status = await readAccessibilityStatus()
  recordEvent('accessibility_status_checked', {
    checkpoint,
    supported: status?.supported ?? false,
    trusted: status?.trusted ?? null,
    platform: status?.platform ?? 'mac',
    error_code: status ? (status.error ?? null) : 'status-unavailable',
  })
}
