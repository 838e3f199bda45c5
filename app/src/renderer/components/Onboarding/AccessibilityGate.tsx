/*
 * Holds back its children on a Mac until it is clear whether the Accessibility permission has to
 * be asked for. The state goes from 'unknown' to 'missing' or 'settled', and the permission step
 * moves it on to 'settled' when it is done or skipped.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { saveAskedForAccessibility, wasAskedForAccessibility } from '../../../services/settings/accessibilitySettings'
import { isMac } from '../../../shared/operatingSystem'
import { LoadingIndicator } from '../LoadingIndicator'
import { Stage, StepLayout } from './StepLayout'
import { MockSettingsWindow } from './setup/MockSettingsWindow'
import {
  readAccessibilityStatus,
  useAccessibilityContent,
  useAccessibilityPermission,
} from './setup/useAccessibilityPermission'

/**
 * Asks for the macOS Accessibility permission before the pages, once on each computer that lacks it. An account that went
 * through its onboarding elsewhere would otherwise never be asked, and nothing could be pasted.
 */
export function AccessibilityGate({ children }: { children: ReactNode }) {
  // On other systems, or once the question has been asked, it starts as 'settled' and the status
  // is not read at all.
  const [state, setState] = useState(isMac && !wasAskedForAccessibility() ? 'unknown' : 'settled')
  useEffect(() => {
    if (state !== 'unknown') return
    // Only an explicit false leads to the step. If no status comes back, the children are shown.
    void readAccessibilityStatus().then((status) => setState(status?.trusted === false ? 'missing' : 'settled'))
  }, [state])

  // Neither the step nor the children are shown before the answer, so the pages do not flash up
  // first.
  if (state === 'unknown') return <LoadingIndicator />
  return state === 'missing' ? <AccessibilityStep onDone={() => setState('settled')} /> : children
}

function AccessibilityStep({ onDone }: { onDone: () => void }) {
  const { t } = useTranslation('onboardingLite', { keyPrefix: 'lite.setup' })
  const content = useAccessibilityContent(useAccessibilityPermission(), onDone)
  const skip = {
    label: t('language.skip'),
    run() {
      // Saved before leaving, so that a skipped question is not put again at the next start.
      saveAskedForAccessibility(true)
      onDone()
    },
  }
  return (
    <div data-always-light className="flex h-full animate-fade-in flex-col select-none">
      <StepLayout {...content} links={[skip]}>
        <Stage className="max-w-172">
          <MockSettingsWindow />
        </Stage>
      </StepLayout>
    </div>
  )
}
